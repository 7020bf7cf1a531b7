// A page that scrolls over a live background, beside the same page over its still, with the processor slowed four times.
// Both take turns.
import { type Browser, chromium, devices, type Page } from '@playwright/test'
import { Controls, signIn } from '../journeys/tavo'
import { startService } from '../service/service'
import { atLeast } from './kit/budget'
import { fling, type Ride, watchFrames } from './kit/frames'

const slowness = 4
/**
 * Odd, so that index `rounds >> 1` is the true middle: of three sorted rates it takes the one at
 * index 1.
 */
const rounds = 3
/**
 * A share, not a rate: if the still reaches 60 frames a second, the live background has to reach
 * 54.
 */
const budget = 0.9

const service = await startService()
const controls = new Controls(service.address)
const browser = await chromium.launch({
  executablePath: process.env.CHROMIUM ?? '/usr/bin/chromium',
  args: ['--enable-gpu-benchmarking'],
})

/**
 * Reduced motion is set for a whole context, so the live page and the still one each get a context
 * and a sign-in of their own.
 */
async function openProfile(reducedMotion: 'reduce' | 'no-preference') {
  const context = await browser.newContext({
    ...devices['Pixel 7'],
    viewport: { width: 390, height: 844 },
    deviceScaleFactor: 2,
    reducedMotion,
    baseURL: service.address,
  })
  const page = await context.newPage()
  await signIn(page, controls)
  await page.goto('/me')
  // Both variants show a picture. The live page has to be waited for once more, until its video is
  // shown, or the first ride would measure the picture.
  await page.locator('[data-background] img[data-shown]').first().waitFor()
  return page
}

/** Scrolls there and back. */
const ride = (browser: Browser, page: Page) =>
  watchFrames(browser, page, slowness, async () => {
    // Two flings of 400 pixels each way bring the page back towards where it began, so the next
    // ride covers the same stretch.
    for (const [from, to] of [
      [700, 300],
      [300, 700],
      [700, 300],
      [300, 700],
    ] as const) {
      await fling(page, from, to)
      // The pause is inside the watched callback, so the movement that goes on after the finger
      // has left is watched too.
      await new Promise(resolve => setTimeout(resolve, 500))
    }
  })

const { userId } = await controls.ask('POST', 'logins', { username: 'mira' })
console.log(`Frames a second while a profile scrolls, the processor slowed ${slowness} times`)
console.log(`${'background'.padEnd(20)}${'live'.padEnd(10)}${'still'.padEnd(10)}${'ratio'.padEnd(10)}budget`)
for (const background of ['AURORA', 'NEON_TOKYO']) {
  // Has to come before the pages open: they load the profile afterwards, and both then get the
  // same background.
  await controls.ask('PATCH', `members/${userId}`, { profileLiveBackground: background })
  const pages = { live: await openProfile('no-preference'), still: await openProfile('reduce') }
  await pages.live.locator('video[data-shown]').waitFor()
  const rides = { live: [] as Ride[], still: [] as Ride[] }
  for (let round = 0; round < rounds; round++)
    for (const kind of ['still', 'live'] as const) {
      // Both pages stay open through all rounds, and a browser may stop drawing one that is behind
      // another.
      await pages[kind].bringToFront()
      rides[kind].push(await ride(browser, pages[kind]))
    }
  // The median of several turns, so that another program that disturbs one does not count.
  const rate = (all: Ride[]) =>
    all.map(each => each.frames / each.seconds).sort((a, b) => a - b)[rounds >> 1]!
  const [live, still] = [rate(rides.live), rate(rides.still)]
  const cell = (rate: number) => rate.toFixed(1).padEnd(10)
  console.log(
    `${background.padEnd(20)}${cell(live)}${cell(still)}${(live / still).toFixed(2).padEnd(10)}${atLeast(budget, live / still)}`,
  )
  // Closing the context takes its page along, so the next background starts with only its own two
  // pages.
  for (const page of Object.values(pages)) await page.context().close()
}
await browser.close()
await service.close()
