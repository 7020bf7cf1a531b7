import type { Page } from '@playwright/test'
import { filming } from './fake_camera'
import { expectPicture, goLive } from './streams'
import { type Controls, expect, hearsNews, seenUntil, signIn } from './tavo'
import { test } from './two_phones'

test.use(filming)

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true })

/** One of the streams that the local world always has. */
async function somebodyOnAir(controls: Controls) {
  const [{ id, host }] = await controls.as('mira', 'GET', 'live')
  return {
    id,
    host: host.displayName,
    window: (page: Page) => page.getByRole('region', { name: host.displayName }),
  }
}

async function minimise(page: Page) {
  await button(page, 'More').tap()
  await button(page, 'Picture in picture').tap()
}

test('a stream says that it is coming until its picture is there', async ({ page, controls }) => {
  await controls.ask('PUT', 'live', { playback: 'webrtc' })
  await signIn(page, controls)
  await page.goto('/live')
  const streams = page.getByRole('button', { name: /^LIVE Viewers/ })
  await streams.first().waitFor()
  await controls.takeTime()
  const seen = seenUntil(page, 'picture', () => {
    if (!document.querySelector('[aria-label="Share stream"]')) return 'no stream'
    const videos = Array.from(document.querySelectorAll('video'))
    if (videos.some(each => each.readyState >= each.HAVE_CURRENT_DATA)) return 'picture'
    return document.querySelector('[role="status"] svg') ? 'it comes' : 'nothing'
  })
  await streams.first().tap()
  expect(await seen).toEqual(['no stream', 'it comes', 'picture'])
})

test('with a guest on stage, a gift lies over who comes, and both over what was given', async ({
  page,
  controls,
}) => {
  const streams = await controls.as('mira', 'GET', 'live')
  const { id: streamId } = streams.find((each: { guests: unknown[] }) => each.guests.length > 0)
  await signIn(page, controls)
  await controls.ask('POST', 'gifts', { streamId, giftId: 'crown' })
  await page.goto(`/live/${streamId}`)
  // To ask what lies on top, all of it must take taps.
  await page.addStyleTag({ content: '* { pointer-events: auto !important }' })
  const pile = () =>
    button(page, 'Full ranking').evaluate(bar => {
      const { top, height } = bar.getBoundingClientRect()
      const layers = {
        gift: '[data-gift]',
        arrival: '[aria-label="mira joined the stream"]',
        given: '[role="progressbar"]',
      }
      const found = document
        .elementsFromPoint(innerWidth / 2, top + height / 2)
        .map(each => Object.entries(layers).find(([, layer]) => each.closest(layer))?.[0])
      return [...new Set(found)].filter(each => each !== undefined)
    })
  await expect.poll(pile).toEqual(['gift', 'arrival', 'given'])
})

test('a stream from a link goes on while the member reads elsewhere, and makes room for a call', async ({
  page,
  toms,
  controls,
}) => {
  const { id, window } = await somebodyOnAir(controls)
  await signIn(page, controls)
  await page.goto(`/live/${id}`)
  await expectPicture(page)
  await minimise(page)
  await button(page, 'Home').tap()
  await expectPicture(window(page))
  await button(page, 'Expand').tap()
  await expect(button(page, 'Share stream')).toBeSeen()
  await expect(window(page)).toBeHidden()
  await minimise(page)

  await toms.goto('/chats')
  await toms.getByRole('button', { name: 'Мира Левина' }).tap()
  await button(toms, 'Voice call').tap()
  await expect(button(page, 'Accept')).toBeSeen()
  await expect(window(page)).toBeHidden()
  await button(page, 'Accept').tap()
  await button(page, 'End').tap()
  await expectPicture(window(page))
  // One join was enough for all of this: the stream in the small window was never left.
  expect(await controls.requests(`/v1/live/${id}/join`)).toHaveLength(1)

  await button(page, 'Profile').tap()
  for (const each of ['Menu', 'Settings']) await button(page, each).tap()
  await page.getByRole('switch', { name: 'Picture in picture' }).tap()
  await expect(button(page, 'Share stream')).toBeSeen()
  await page.goBack()
  await expect(page.getByRole('switch', { name: 'Picture in picture' })).toBeSeen()
  await expect(window(page)).toBeHidden()
})

test('a line that dies while a stream is opened costs nothing but time', async ({ page, controls }) => {
  await controls.ask('PUT', 'live', { playback: 'webrtc' })
  const { id } = await somebodyOnAir(controls)
  await signIn(page, controls)
  // The screen is there already, and the code of rooms is not. Nor is what would offer a newer build.
  const missing = /\/assets\/(media_room|offered_update|update_status)-/
  await page.route(missing, route => route.abort())
  await page.goto(`/live/${id}`)
  await expect(page.getByText('Connection dropped, reconnecting…')).toBeVisible()
  await page.unroute(missing)
  await expectPicture(page)
})

test('whoever loses the line, the news or the stream itself has it again, or reads why not', async ({
  page,
  toms,
  controls,
}) => {
  const { id } = await somebodyOnAir(controls)
  await signIn(page, controls)
  // The phone loses its live line before any news has come.
  const memberId = await controls.idOf('mira')
  await controls.ask('POST', 'sockets', { memberId, refuse: 2, cut: true })
  await page.goto(`/live/${id}`)
  await expectPicture(page)
  await hearsNews(controls, memberId)
  await controls.ask('POST', 'rooms', { id, memberId, remove: true })
  await expect(page.getByText('Lost connection to the stream')).toBeVisible()
  await button(page, 'Try again').tap()
  await expectPicture(page)
  await page.reload()
  await expectPicture(page)

  // A member watches on one phone at a time.
  await signIn(toms, controls)
  await toms.goto(`/live/${id}`)
  await expectPicture(toms)
  for (const [here, there] of [
    [page, toms],
    [toms, page],
  ] as const) {
    await expect(here.getByText('The stream is open on another device of yours')).toBeVisible()
    await button(here, 'Try again').tap()
    await expectPicture(here)
    await expect(there.getByText('The stream is open on another device of yours')).toBeVisible()
  }
})

test('the home screen forgets a stream that has ended before its viewer, and the small window says so', async ({
  page,
  toms,
  controls,
}) => {
  const inRow = page.getByRole('button', { name: 'Tom Hale, LIVE' })
  await signIn(page, controls)
  await goLive(toms)
  await button(page, 'Home').tap()
  // Featured streams come later and stand before all others: what has just moved takes no press.
  await page.getByRole('button', { name: 'Ask me anything' }).waitFor()
  await inRow.tap()
  await expectPicture(page)
  await minimise(page)
  await expectPicture(page)

  await minimise(toms)
  await button(toms, 'Home').tap()
  await expectPicture(page)
  await button(toms, 'End').tap()
  await toms.getByRole('alertdialog').getByRole('button', { name: 'End' }).tap()
  await expect(page.getByText('The stream has ended')).toBeVisible()
  await expect(page.getByRole('region', { name: 'Tom Hale' })).toBeHidden()
  await expect(inRow).toBeHidden()
})
