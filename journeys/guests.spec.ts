import type { Page } from '@playwright/test'
import { filming } from './fake_camera'
import { expectPicture, goLive, watch } from './streams'
import { type Controls, expect, signIn } from './tavo'
import { test } from './two_phones'

test.use(filming)

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true })
const tileOf = (page: Page, name: string) =>
  page.locator('[data-place]').filter({ has: page.getByRole('button', { name, exact: true }) })

/** From the next page on: which of this phone's devices are open. */
async function noteDevices(page: Page): Promise<() => Promise<string[]>> {
  await page.addInitScript(() => {
    const tracks: MediaStreamTrack[] = []
    Object.assign(window, { tracks })
    const { getUserMedia } = MediaDevices.prototype
    MediaDevices.prototype.getUserMedia = async function (wishes) {
      const stream = await getUserMedia.call(this, wishes)
      tracks.push(...stream.getTracks())
      return stream
    }
  })
  return () =>
    page.evaluate(() => {
      const { tracks } = window as unknown as { tracks: MediaStreamTrack[] }
      return tracks.flatMap(({ readyState, kind }) => (readyState === 'live' ? kind : [])).sort()
    })
}

/** Mira lets in only whom she knows. */
async function makeFriends(controls: Controls) {
  const idOf = async (username: string) => (await controls.ask('POST', 'logins', { username })).userId
  const [mira, tom] = [await idOf('mira'), await idOf('tom.hale')]
  await controls.as('mira', 'PUT', `follows/${tom}`)
  await controls.as('tom.hale', 'PUT', `follows/${mira}`)
  await controls.as('mira', 'POST', `follows/requests/${tom}/approve`)
}

test('a viewer asks to join, is seen and heard by the host, and goes back to watching', async ({
  page,
  toms,
  controls,
}) => {
  await signIn(page, controls)
  await goLive(page, 'Evening songs')
  const openDevices = await noteDevices(toms)
  await watch(toms, 'Evening songs')
  const hosts = await toms.locator('video').first().elementHandle()
  await button(toms, 'Ask to join').tap()
  await toms.getByRole('button', { name: 'Camera and microphone' }).tap()
  await expect(button(toms, 'Asked · cancel')).toBeSeen()
  // Whoever waits is neither seen nor heard.
  await expect.poll(openDevices).toEqual([])

  await expect(page.getByText('Tom Hale asks to join')).toBeVisible()
  await page.getByRole('button', { name: 'Guests' }).tap()
  await button(page, 'Take on air').tap()
  await expect(button(page, 'Take off air')).toBeVisible()
  await page.goBack()
  await expectPicture(tileOf(page, 'Take off air'))
  await expect.poll(openDevices).toEqual(['audio', 'video'])

  await button(page, 'Mute Tom Hale’s microphone').tap()
  await expect(button(toms, 'The host muted your microphone')).toBeDisabled()
  await button(page, 'Unmute Tom Hale’s microphone').tap()
  await expect(button(toms, 'Turn off the mic')).toBeEnabled()

  await button(toms, 'Leave the air').tap()
  await button(toms, 'Leave the air').last().tap()
  await expect(button(toms, 'Ask to join')).toBeSeen()
  await expect.poll(openDevices).toEqual([])
  await expect(button(page, 'Take off air')).toBeHidden()
  // The host's picture has never begun anew.
  expect(await hosts!.evaluate(each => each.isConnected)).toBe(true)
})

test('an invitation finds a friend elsewhere in the app, and a closed page gives the seat back', async ({
  page,
  toms,
  controls,
}) => {
  await makeFriends(controls)
  await signIn(page, controls)
  await goLive(page, 'Evening songs')
  const openDevices = await noteDevices(toms)
  await toms.goto('/profile')
  await button(page, 'Guests').tap()
  await page.getByRole('button', { name: 'Invite on air' }).tap()
  await page.getByRole('searchbox').fill('tom.hale')
  await expect(button(page, 'Invite')).toHaveCount(1)
  await button(page, 'Invite').tap()
  await expect(button(page, 'Withdraw')).toBeVisible()

  await expect(toms.getByText('invites you on air')).toBeSeen()
  await button(toms, 'Open').tap()
  await button(toms, 'Choose how to join').tap()
  await toms.getByRole('button', { name: 'Voice only' }).tap()
  await expect(button(toms, 'Turn on camera')).toBeSeen()
  await expect.poll(openDevices).toEqual(['audio'])
  await expect(page.getByRole('dialog').getByText('On air', { exact: true })).toBeVisible()

  await toms.reload()
  await expect(button(page, 'Invite')).toBeVisible()
  await expect(button(toms, 'Ask to join')).toBeSeen()
  await expect.poll(openDevices).toEqual([])
})
