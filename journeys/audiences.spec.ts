import type { Page } from '@playwright/test'
import { filming } from './fake_camera'
import { see } from './fake_shade'
import { begunStream, expectPicture, goLive, say, watch } from './streams'
import { expect, hearsNews, signIn } from './tavo'
import { test } from './two_phones'

test.use(filming)

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true })

test('a private stream is there for who is invited, and for nobody else, even with its link', async ({
  page,
  toms,
  annas,
  controls,
}) => {
  await signIn(page, controls)
  await toms.goto('/notifications')
  await annas.goto('/live')

  // The app asks first whether an earlier stream is open.
  await controls.misbehave({ path: '/v1/live/hosts/*', delayMs: 60_000 })
  await page.goto('/live/new')
  await page.getByRole('textbox', { name: 'Stream title' }).fill('Among friends')
  await button(page, 'Private · Tavo+').tap()
  await button(page, 'Go live').tap()
  // However long that takes, the stream is for those whom its host has chosen at the tap.
  await expect(button(page, 'Everyone')).toBeDisabled()
  // Nor does it begin by itself for a host who has put the phone away meanwhile.
  for (const state of ['hidden', 'visible'] as const) await see(page, state)
  await controls.behave()
  await button(page, 'Go live').tap()
  await expect(button(page, 'End')).toBeVisible()
  await button(page, 'More').tap()
  await button(page, 'Invite viewers').tap()
  await page.getByRole('searchbox', { name: 'Search by name' }).fill('tom.hale')
  await button(page, 'Invite').tap()
  await expect(button(page, 'Invited')).toBeVisible()

  await button(toms, 'Private stream invitation').tap()
  await expectPicture(toms)
  const [{ id }] = await controls.as('tom.hale', 'GET', 'live/invitations')
  await expect(annas.getByRole('listitem').first()).toBeVisible()
  await expect(annas.getByText('Among friends')).toBeHidden()
  await annas.goto(`/live/${id}`)
  await expect(button(annas, 'Try again')).toBeVisible()
  await expect(annas.getByText('Among friends')).toBeHidden()

  // A stream that was passed on in a chat opens there once its reader is invited.
  const [from, to] = [await controls.idOf('tom.hale'), await controls.idOf('anna')]
  await controls.ask('POST', 'messages', { from, to, liveId: id })
  await annas.goto('/chats')
  await annas.getByRole('button', { name: 'Tom Hale' }).tap()
  await expect(annas.getByText('Stream unavailable')).toBeVisible()
  await hearsNews(controls, to)
  await controls.as('mira', 'PUT', `live/${id}/audience-invitations`, { userId: to })
  await button(annas, 'Live stream: Мира Левина').tap()
  await expectPicture(annas)
})

test('who looks through reels meets a promoted stream, and opens it', async ({ page, controls }) => {
  const streams = await controls.as('mira', 'GET', 'live')
  const { id, host } = streams[1]
  await controls.ask('POST', 'promotions', { streamId: id, level: 4 })
  await signIn(page, controls)
  const card = page.getByRole('button', { name: `All Tavo ${host.displayName}` })
  const expectTold = (times: number) =>
    expect
      .poll(async () => (await controls.requests(`/v1/live/${id}/promotions/impression`)).length)
      .toBe(times)
  // The service is told once for each place where the stream is shown, however often it is seen there.
  await button(page, 'Reels').tap()
  await expectTold(1)
  await button(page, 'Home').tap()
  await expectTold(2)
  await button(page, 'Reels').tap()
  await card.tap()
  await expectPicture(page)
  await button(page, 'Close').tap()
  await expect(card).toBeSeen()
  await expectTold(2)
})

test('after a lively stream, its host reads who was there, and a viewer how it went', async ({
  page,
  toms,
  controls,
}) => {
  await signIn(page, controls)
  await goLive(page)
  const { id: streamId } = await begunStream(controls)
  await toms.goto(`/live/${streamId}`)
  const entrance = { name: 'tom.hale joined the stream' }
  await Promise.all([page, toms].map(each => expect(each.getByRole('img', entrance)).toBeVisible()))
  await expectPicture(toms)
  // Only pictures that move for some seconds count as watched.
  const shown = () =>
    toms.locator('video[disablepictureinpicture]').evaluate((video: HTMLVideoElement) => video.currentTime)
  await expect.poll(shown).toBeGreaterThan(4)
  await say(toms, 'Bravo!')
  await expect(page.getByRole('log')).toContainText('Bravo!')
  const memberId = await controls.idOf('tom.hale')
  await controls.ask('POST', 'live/reactions', { streamId, memberId, count: 21 })
  // Tom leaves on a dead line. What he has watched until then arrives by the next one.
  await toms.context().setOffline(true)
  await button(toms, 'Close').tap()
  await expect(button(toms, 'Share stream')).toBeHidden()
  await toms.context().setOffline(false)
  const watched = () => controls.ask('GET', `live/watched?${new URLSearchParams({ streamId, memberId })}`)
  await expect.poll(async () => (await watched()).watchedMs).toBeGreaterThan(2_000)
  await watch(toms)

  await button(page, 'End').tap()
  await button(page, 'End').last().tap()
  const figure = (at: Page, name: string) =>
    at.getByRole('term').filter({ hasText: name }).locator('xpath=..')
  for (const each of [page, toms]) {
    await expect(figure(each, 'Unique viewers')).toContainText('1')
    await expect(figure(each, 'Reactions')).toContainText('21')
    await expect(figure(each, 'Chat messages')).toContainText('1')
  }
  // The summary also has what Tom's phone told last.
  await expect(page.getByText(/21 reactions\s· 0:\d\d/)).toBeVisible()
  await expect(toms.getByText('Most active viewers')).toBeHidden()
  await expect(button(toms, 'Who watched')).toBeHidden()
  await button(page, 'Who watched').tap()
  await expect(page.getByRole('dialog')).toContainText(/Tom Hale.*\d\d:\d\d · 21 reactions/s)
  await page.goBack()
  await button(toms, 'Back to live streams').tap()
  await expect(toms.getByRole('heading', { name: 'LIVE' })).toBeSeen()
})
