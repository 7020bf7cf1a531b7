// Stories, with the processor slowed four times: how many frames the next photo takes to stand there after a tap, beside
// a bare page that puts one loaded photo in place of another; and how smoothly the next member comes, beside the next
// tab. They take turns.
import { chromium, type Page } from '@playwright/test'
import { Controls, signIn } from '../journeys/tavo'
import { startService } from '../service/service'
import { atLeast, atMost } from './kit/budget'
import { watchFrames } from './kit/frames'

const rounds = 9
const slowness = 4
const phone = { viewport: { width: 390, height: 844 }, deviceScaleFactor: 2, hasTouch: true, isMobile: true }

/**
 * Only what is read from a trace. `ts` is compared between events and never shown, and `snapshot`
 * is there only for screenshots, as a picture in base64.
 */
interface TraceEvent {
  name: string
  ts: number
  args: { snapshot?: string }
}

const service = await startService()
const controls = new Controls(service.address)
const browser = await chromium.launch({ executablePath: process.env.CHROMIUM ?? 'chromium' })
const median = (list: number[]) => list.toSorted((a, b) => a - b)[list.length >> 1]!
const wait = (milliseconds: number) => new Promise(resolve => setTimeout(resolve, milliseconds))

/**
 * A context for each page, so that they share neither sign-in nor storage, and closing the context
 * closes its page.
 */
async function open() {
  const context = await browser.newContext({ ...phone, baseURL: service.address })
  // tsx keeps the names of functions by a helper that the page does not have.
  await context.addInitScript('globalThis.__name = each => each')
  return context.newPage()
}

/** How many frames come after a tap until the middle of the screen no longer changes. */
async function framesUntilThere(page: Page) {
  await page.bringToFront()
  const devtools = await page.context().newCDPSession(page)
  await devtools.send('Emulation.setCPUThrottlingRate', { rate: slowness })
  // The category brings the page's own `performance.mark` calls into the trace, so that the tap
  // and the screenshots are on one clock.
  await browser.startTracing(page, { screenshots: true, categories: ['blink.user_timing'] })
  // Capturing puts the mark before the handlers of the page itself, so their work comes after it.
  // `once` matters because the same page is measured in every round: a listener left over would
  // set a second mark.
  await page.evaluate(() =>
    addEventListener('click', () => performance.mark('tap'), { capture: true, once: true }),
  )
  await page.touchscreen.tap(300, 300)
  // Long enough for the new photo to come to rest: the last screenshot in this time is taken for
  // the finished state.
  await wait(1500)
  const trace = JSON.parse((await browser.stopTracing()).toString()) as { traceEvents: TraceEvent[] }
  // The throttling is lifted before the screenshots are compared below, as that work runs in the
  // same page.
  await devtools.send('Emulation.setCPUThrottlingRate', { rate: 1 })
  await devtools.detach()
  const tap = trace.traceEvents.find(({ name }) => name === 'tap')!.ts
  // Screenshots from before the tap still show the old photo and are dropped.
  const shots = trace.traceEvents.flatMap(({ name, ts, args }) =>
    name === 'Screenshot' && ts > tap ? [args.snapshot!] : [],
  )
  const place = await page.evaluate(async shots => {
    const middles = await Promise.all(
      shots.map(async shot => {
        const bytes = Uint8Array.from(atob(shot), letter => letter.charCodeAt(0))
        const picture = await createImageBitmap(new Blob([bytes]))
        const { width, height } = picture
        const context = new OffscreenCanvas(32, 32).getContext('2d')!
        // Takes the strip from 35% to 60% of the height, on a screen of 844 about 295 to 506, and
        // shrinks it to 32 by 32. Bars that move at the top of the screen therefore don't count as
        // a change.
        context.drawImage(picture, 0, height * 0.35, width, height * 0.25, 0, 0, 32, 32)
        return context.getImageData(0, 0, 32, 32).data
      }),
    )
    const last = middles.at(-1)!
    // The mean difference of a colour value from the last screenshot, on a scale of 0 to 255.
    // Below 3 counts as the same picture, so small noise doesn't delay the result.
    const distance = (middle: Uint8ClampedArray) =>
      middle.reduce((sum, value, i) => sum + Math.abs(value - last[i]!), 0) / middle.length
    // The last screenshot differs from itself by 0, so one is found as soon as there is any. Index
    // 0 means that the first frame after the tap was already right, and 1 is returned.
    return middles.findIndex(middle => distance(middle) < 3)
  }, shots)
  return place + 1
}

async function measurePhotos() {
  const { id, accessToken } = await controls.ask('POST', 'members', {})
  // Each round moves one story on, so 36 stories for 9 rounds leave plenty, and the next photo is
  // always one not yet seen.
  await controls.ask('POST', 'stories', { authorId: id, count: 4 * rounds })
  const headers = { authorization: `Bearer ${accessToken}` }
  const stories = await (await fetch(`${service.address}/v1/users/${id}/stories`, { headers })).json()
  const tavo = await open()
  await signIn(tavo, controls)
  await tavo.goto(`/stories/${id}`)
  const bare = await open()
  await bare.goto('/control/blank')
  await bare.evaluate(
    async urls => {
      const [shown, next] = urls.map(src => Object.assign(new Image(), { src }))
      for (const each of [shown!, next!])
        each.style.cssText = 'position: fixed; inset: 0; width: 100%; height: 100%; object-fit: contain'
      // The later element lies on top, so `shown` covers `next`.
      document.body.append(next!, shown!)
      // Something moves all the time, so that the browser draws each frame, as in Tavo.
      const bar = document.body.appendChild(document.createElement('i'))
      bar.style.cssText = 'position: fixed; inset: 0 0 auto; height: 3px; background: white'
      bar.animate({ transform: ['scaleX(0)', 'scaleX(1)'] }, { duration: 5000, iterations: Infinity })
      // Both photos are decoded before the first tap, so the bare page is measured only for
      // putting one in place of the other.
      await Promise.all([shown!.decode(), next!.decode()])
      // The second image in the document is the one on top. Moving it to the front of the body
      // puts it beneath the other, so every tap swaps them and the page can be used in each round.
      document.onclick = () => document.body.prepend(document.images[1]!)
    },
    [stories[0].media.url, stories[1].media.url] as string[],
  )

  const frames = { tavo: [] as number[], bare: [] as number[] }
  for (let round = 0; round < rounds; round++) {
    frames.bare.push(await framesUntilThere(bare))
    await tavo.bringToFront()
    // Waits until the story after the current one has its photo marked as shown, so that the tap
    // doesn't measure loading. It only has to be attached, since a story that waits may not be
    // visible.
    await tavo
      .locator('div:not([data-waiting]) + [data-waiting] img[data-shown]')
      .waitFor({ state: 'attached' })
    frames.tavo.push(await framesUntilThere(tavo))
  }
  await Promise.all([tavo, bare].map(page => page.context().close()))
  return { tavo: median(frames.tavo), bare: median(frames.bare) }
}

/** Frames a second from the moment when a finger that went to the left has let go, until almost all of the way is made. */
async function measureMove(page: Page) {
  await page.bringToFront()
  await wait(1000)
  const devtools = await page.context().newCDPSession(page)
  // Without an `x` the list of touches is empty, as the end of a touch requires. An `x` of 0 would
  // be empty too, but the swipe never goes below 60.
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', x?: number) =>
    devtools.send('Input.dispatchTouchEvent', { type, touchPoints: x ? [{ x, y: 400 }] : [] })
  const swipe = async () => {
    await touch('touchStart', 340)
    // 14 moves of 20 pixels, from 340 to 60. Each is awaited, so they arrive in order.
    for (let x = 320; x >= 60; x -= 20) await touch('touchMove', x)
    await touch('touchEnd')
    // Leaves time after the finger has gone for the movement to run on while frames are still
    // being watched.
    await wait(500)
  }
  const { frames, seconds } = await watchFrames(browser, page, slowness, swipe, 220)
  await devtools.detach()
  return frames / seconds
}

async function measureMembers() {
  await controls.ask('POST', 'members', { username: 'nora' })
  const { accessToken } = await controls.ask('POST', 'logins', { username: 'nora' })
  const headers = { authorization: `Bearer ${accessToken}` }
  // Three members with a story each, all followed by nora, so that after the first one's stories
  // there is a next member to swipe to.
  for (let i = 0; i < 3; i++) {
    const { id } = await controls.ask('POST', 'members', {})
    await controls.ask('POST', 'stories', { authorId: id })
    await fetch(`${service.address}/v1/follows/${id}`, { method: 'PUT', headers })
  }
  const [stories, tabs] = [await open(), await open()]
  for (const page of [stories, tabs]) {
    // An init script runs again in each new document, so the listener is still there after the
    // `goto` below. It has no `once`, as every round needs a new mark.
    await page.addInitScript(() =>
      addEventListener('pointerup', () => performance.mark('begin'), { capture: true }),
    )
    await signIn(page, controls, 'nora')
    await page.goto('/')
    await page.getByRole('button', { name: 'Home', exact: true }).tap()
  }

  const rates = { stories: [] as number[], tabs: [] as number[] }
  for (let round = 0; round < rounds; round++) {
    rates.tabs.push(await measureMove(tabs))
    // The swipe has left Home for the next tab. This goes back, so that each round makes the same
    // move.
    await tabs.getByRole('button', { name: 'Home', exact: true }).tap()
    await stories
      .getByRole('button', { name: /, Stories$/ })
      .first()
      .tap()
    rates.stories.push(await measureMove(stories))
    // Returns to the list, where the next round opens the first member's stories again.
    await stories.goBack()
  }
  await Promise.all([stories, tabs].map(page => page.context().close()))
  return { stories: median(rates.stories), tabs: median(rates.tabs) }
}

const row = (...cells: string[]) => console.log(cells.map(cell => cell.padEnd(32)).join(''))
row('Stories', 'measured', 'peer', 'budget')
const photos = await measurePhotos()
// The bare page counts as at least two frames: 2 beside 1 gives 1 and is within the budget, while
// 3 beside 1 gives 1.5.
row(
  'next photo after',
  `${photos.tavo} frames`,
  `a bare page: ${photos.bare}`,
  // Nobody sees whether it's one frame or two.
  atMost(1, photos.tavo / Math.max(2, photos.bare), ' times as many'),
)
const members = await measureMembers()
const rate = (frames: number) => `${frames.toFixed(0)} frames/s`
row(
  'next member',
  rate(members.stories),
  `the next tab: ${rate(members.tabs)}`,
  `${atLeast(1, members.stories / members.tabs)} of that`,
)
await browser.close()
await service.close()
