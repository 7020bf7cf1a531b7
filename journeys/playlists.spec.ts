import type { Page } from '@playwright/test'
import { filming } from './fake_camera'
import { type Controls, expect, signIn } from './tavo'
import { test } from './two_phones'

test.use(filming)

interface Seen {
  /** How long the picture has moved, in milliseconds. */
  moved: number
}

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true })

/** A stream that runs all the time, before a crowd. */
async function crowded(controls: Controls): Promise<{ id: string; title: string; host: { id: string } }> {
  const streams = await controls.as('mira', 'GET', 'live')
  return streams.find(({ viewers }: { viewers: number }) => viewers >= 50)
}

/** Whatever the picture comes from, it moves on by so many seconds. */
const expectMoving = (page: Page, seconds: number) =>
  page.evaluate(
    seconds =>
      new Promise<void>(done => {
        const since = new Map<HTMLVideoElement, number>()
        const look = () => {
          const shown = [...document.querySelectorAll<HTMLVideoElement>('video:not([inert])')]
          for (const each of shown) if (!since.has(each)) since.set(each, each.currentTime)
          if (shown.some(each => each.videoWidth > 0 && each.currentTime - since.get(each)! >= seconds))
            done()
          else requestAnimationFrame(look)
        }
        look()
      }),
    seconds,
  )

test('a stream comes through a weak line, and goes on in another way without a loss', async ({
  page,
  context,
  controls,
}) => {
  test.slow()
  const stream = await crowded(controls)
  await signIn(page, controls)
  await page.goto('/live')
  const devtools = await context.newCDPSession(page)
  const line = { offline: false, latency: 300, downloadThroughput: 80_000, uploadThroughput: 40_000 }
  await devtools.send('Network.emulateNetworkConditions', line)
  await controls.misbehave({ path: '/media/live/*', status: 503, times: 2 })
  await page.getByRole('button', { name: stream.title }).first().tap()
  await expectMoving(page, 3)
  await controls.misbehave({ path: '/media/live/*', drop: 'after', times: 2 })
  await expectMoving(page, 9)
  const field = page.getByRole('textbox', { name: 'Say something…' })
  await field.fill('Greetings from Batumi')
  await field.press('Enter')
  await field.fill('And by the way')
  await expect(page.getByText('Greetings from Batumi')).toBeVisible()

  await controls.ask('PUT', 'live', { playback: 'webrtc' })
  await controls.ask('POST', 'media/expire')
  await page.waitForFunction(() =>
    [...document.querySelectorAll<HTMLVideoElement>('video:not([inert])')].some(each => each.srcObject),
  )
  // Nothing of the playlist goes on in secret: a piece lasts two seconds.
  const asked = async () => (await controls.requests('/media/live/*')).length
  const before = await asked()
  await expectMoving(page, 5)
  expect(await asked()).toBe(before)
  await expect(field).toHaveValue('And by the way')
  await expect(page.getByText('Greetings from Batumi')).toBeVisible()
})

test('the service knows how long a stream has moved before somebody’s eyes', async ({
  page,
  toms,
  controls,
}) => {
  test.slow()
  const heartbeatIntervalMs = 5_000
  await controls.configure({ live: { heartbeatIntervalMs } })
  const { id: streamId } = await crowded(controls)
  await signIn(page, controls)
  await page.goto(`/live/${streamId}`)
  await expectMoving(page, 0.1)
  await page.evaluate(() => {
    const video = [...document.querySelectorAll<HTMLVideoElement>('video:not([inert])')].find(
      each => !each.paused && each.videoWidth > 0,
    )!
    const seen = { moved: 0, last: 0, furthest: 0 }
    Object.assign(window, { seen })
    const frame = (now: number, { mediaTime }: VideoFrameCallbackMetadata) => {
      if (mediaTime > seen.furthest && now - seen.last < 500) seen.moved += now - seen.last
      seen.last = now
      seen.furthest = Math.max(seen.furthest, mediaTime)
      video.requestVideoFrameCallback(frame)
    }
    video.requestVideoFrameCallback(frame)
  })
  const moved = () => page.evaluate(() => (window as unknown as { seen: Seen }).seen.moved)
  let [seen, unseen] = [0, 0]
  const moves = async (milliseconds: number, { isSeen }: { isSeen: boolean }) => {
    const before = await moved()
    await expect.poll(moved, { timeout: 30_000 }).toBeGreaterThan(before + milliseconds)
    const length = (await moved()) - before
    if (isSeen) seen += length
    else unseen += length
  }
  await moves(6_000, { isSeen: true })

  await button(page, 'Share stream').tap()
  await moves(7_000, { isSeen: false })
  await page.goBack()

  await button(page, 'More').tap()
  await button(page, 'Picture in picture').tap()
  await moves(6_000, { isSeen: true })

  await toms.goto('/chats')
  await toms.getByRole('button', { name: 'Мира Левина' }).tap()
  await button(toms, 'Voice call').tap()
  await button(page, 'Accept').tap()
  await toms.getByText('0:07', { exact: true }).waitFor()
  await button(page, 'End').tap()
  await button(page, 'Expand').tap()
  await moves(3_000, { isSeen: true })

  const stillSince = await moved()
  await controls.ask('PUT', 'live', { hlsStopped: true })
  await page.waitForFunction(() => {
    const { seen } = window as unknown as { seen: { last: number } }
    return performance.now() - seen.last > 7_000
  })
  const all = await moved()
  seen += all - stillSince
  await page.close()
  const memberId = await controls.idOf('mira')
  const told = async () =>
    (await controls.ask('GET', `live/watched?${new URLSearchParams({ streamId, memberId })}`)).watchedMs
  await expect.poll(told).toBeGreaterThan(seen - heartbeatIntervalMs)
  // A busy machine takes its time between these parts. Then, too, the stream may be seen.
  expect(await told()).toBeLessThan(all - unseen + heartbeatIntervalMs)
})
