import type { Page } from '@playwright/test'
import { filming } from './fake_camera'
import { see } from './fake_shade'
import { begunStream, expectPicture, goLive, say, watch } from './streams'
import { expect, signIn, standsStill } from './tavo'
import { test } from './two_phones'

test.use(filming)

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true })
const chat = (page: Page) => page.getByRole('log')

const answerEnd = (page: Page, answer: string) => button(page, answer).last().tap()

test('one goes live, two watch, and all of them talk until it is over', async ({
  page,
  toms,
  annas,
  controls,
}) => {
  await signIn(page, controls)
  await goLive(page)
  for (const each of [toms, annas]) await watch(each)
  await expect(button(page, 'Viewers: 2')).toBeVisible()

  await toms.getByRole('textbox', { name: 'Say something…' }).fill('Play it again, @')
  await button(toms, '@mira').tap()
  await button(toms, 'Send').tap()
  for (const each of [page, toms, annas]) await expect(chat(each)).toContainText('Play it again, @mira')
  // The phone's keyboard opens, and is put away.
  for (const height of [500, 844]) {
    await toms.setViewportSize({ width: 390, height })
    await standsStill(button(toms, 'Close'))
  }
  await expect(button(toms, 'Share stream')).toBeSeen()
  await say(page, 'For Tom, then')
  await expect(chat(annas)).toContainText('For Tom, then')
  await page.touchscreen.tap(195, 300)
  await button(page, 'Turn off the mic').tap()
  await expect(annas.getByRole('img', { name: "The host's microphone is off" })).toBeVisible()

  await page.goBack()
  await answerEnd(page, 'Keep streaming')
  await expectPicture(toms)
  await button(page, 'End').tap()
  await answerEnd(page, 'End')
  await expect(page.getByRole('heading', { name: 'Stream ended' })).toBeVisible()
  for (const each of [toms, annas])
    await expect(each.getByRole('heading', { name: 'Stream ended' })).toBeVisible()
})

test('a line that the service refuses waits for its author, who sends it again', async ({
  page,
  toms,
  controls,
}) => {
  await signIn(page, controls)
  await goLive(page)
  await watch(toms)
  const { id } = await begunStream(controls)
  const body = { code: 'chat_too_fast' }
  await controls.misbehave({ path: `/v1/live/${id}/chat`, method: 'POST', status: 409, times: 1, body })
  await say(toms, 'Hello')
  await button(toms, 'Tom Hale Hello Not sent. Tap to try again').tap()
  await expect(chat(page)).toContainText('Hello')
})

test("the host's line drops and returns, their page begins anew, and those who watch see them again", async ({
  page,
  toms,
  controls,
}) => {
  await controls.configure({ live: { heartbeatIntervalMs: 2000 } })
  await signIn(page, controls)
  await goLive(page)
  await watch(toms)
  const { id, host } = await begunStream(controls)
  await controls.ask('POST', 'rooms', { id, memberId: host.id, remove: true })
  await page.getByText('Reconnecting…').waitFor()
  await expect(page.getByText('Reconnecting…')).toBeHidden()
  await expectPicture(toms)

  const join = { path: `/v1/live/${id}/join`, method: 'POST' }
  await controls.misbehave({ ...join, status: 409, times: 1, body: { code: 'live_preparation_expired' } })
  await controls.ask('POST', 'rooms', { id, memberId: host.id, remove: true })
  await expect(page.getByText('The stream waits for you a few more minutes')).toBeVisible()
  // A host who puts the phone away meanwhile is not on air by themselves when they take it out again.
  await see(page, 'hidden')
  await button(page, 'Go on with the stream').tap()
  await see(page, 'visible')
  await button(page, 'Go live').tap()
  await expect(button(page, 'End')).toBeVisible()
  await expectPicture(toms)

  await button(page, 'Turn off the mic').tap()
  // The browser asks before it leaves a page that is on air.
  const asked = page.waitForEvent('dialog').then(dialog => dialog.accept())
  await Promise.all([asked, page.reload()])
  await button(page, 'Go live').tap()
  await expect(page.getByText("You're back in your stream")).toBeVisible()
  await expect(button(page, 'Turn on the mic')).toBeVisible()
  await expectPicture(toms)
})

test('a host goes on by another phone, and comes back to the first', async ({ page, toms, controls }) => {
  await signIn(page, controls)
  await signIn(toms, controls)
  await goLive(page)
  await goLive(toms, 'Whatever')
  await expect(toms.getByText("You're back in your stream")).toBeVisible()
  await expect(page.getByRole('heading', { name: 'The stream is open on another device' })).toBeVisible()
  await button(page, 'Move the stream here').tap()
  await button(page, 'Move the stream here').last().tap()
  await expect(button(page, 'End')).toBeVisible()
  await expect(button(toms, 'Move the stream here')).toBeVisible()
})

test('a host who may not use the camera reads why, and one whose stream could not be ended tries again', async ({
  page,
  toms,
  controls,
}) => {
  await signIn(page, controls)
  await toms.addInitScript(() => {
    navigator.mediaDevices.getUserMedia = () => Promise.reject(new DOMException('', 'NotAllowedError'))
  })
  await toms.goto('/live/new')
  await expect(toms.getByRole('heading', { name: 'No access to the camera.' })).toBeVisible()
  await button(toms, 'Done').tap()
  await expect(toms.getByRole('navigation')).toBeVisible()

  await goLive(page)
  const { id } = await begunStream(controls)
  await controls.misbehave({ path: `/v1/live/${id}/end`, method: 'POST', status: 403, times: 1 })
  await page.goBack()
  await answerEnd(page, 'End')
  await button(page, 'Retry').tap()
  await expect(page.getByRole('heading', { name: 'Stream ended' })).toBeVisible()
})

test('an end without a line goes out as soon as there is one, and its host need not wait for it', async ({
  page,
  toms,
  controls,
}) => {
  await signIn(page, controls)
  await goLive(page)
  await watch(toms)
  await page.context().setOffline(true)
  await page.goBack()
  await answerEnd(page, 'End')
  await expect(page.getByText('The stream will end as soon as you are back online.')).toBeVisible()
  await page.goBack()
  await expect(page.getByRole('navigation')).toBeVisible()
  await expect(toms.getByRole('heading', { name: 'Stream ended' })).toBeHidden()
  await page.context().setOffline(false)
  await expect(toms.getByRole('heading', { name: 'Stream ended' })).toBeVisible()
})
