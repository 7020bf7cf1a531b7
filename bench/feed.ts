// A feed of 1,000 posts, flung through for 100 screens with the processor slowed four times, beside a bare page that
// holds 1,000 pictures and nothing else; and the same feed with videos, of which one plays where the ride rests. They
// take turns.
import { type Browser, chromium, type Page } from '@playwright/test'
import { servePage } from '../journeys/pages/serve'
import { atLeast, atMost } from './kit/budget'
import { fling, type Ride, watchFrames } from './kit/frames'

const legs = 5
const screensOfLeg = 20
const slowness = 4
const height = 844
/**
 * `rate` and `pause` are ratios to the bare page, while `elements` is a plain count. The tolerance
 * in `budget.ts` comes on top: a rate of 0.91 times the bare page's still passes, and so do 1,650
 * elements.
 */
const budgets = { rate: 1, pause: 1.5, elements: 1500 }
/** In milliseconds: nobody sees a shorter pause, so the bare page counts as if it had made one. */
const unseen = 67

const barePage = `
  <meta name="viewport" content="width=device-width, initial-scale=1">
  <style>body { margin: 0; background: #000 } img { display: block; width: 100%; height: 600px; object-fit: cover }</style>
  ${Array.from({ length: 1000 }, (_, i) => `<img loading="lazy" decoding="async" src="/portraits/${String((i % 48) + 1).padStart(2, '0')}.webp?${i}">`).join('')}`

const wait = (milliseconds: number) => new Promise(resolve => setTimeout(resolve, milliseconds))

/**
 * Goes 20 × 844 = 16,880 px on from wherever the page rests, so what one leg overshoots isn't
 * ridden again in the next. The feed has to be long enough for all legs: at its end the place
 * would stay short of `end`, and the loop would go on. `open` must have set `window.scroller`
 * before.
 */
async function throughScreens(browser: Browser, page: Page): Promise<Ride> {
  const place = () => page.evaluate(() => window.scroller.scrollTop)
  const end = (await place()) + screensOfLeg * height
  return watchFrames(browser, page, slowness, async () => {
    while ((await place()) < end) {
      // The finger goes up by 480 px, which moves the feed down. The wait lets the page glide on
      // from the throw before its place is read again.
      await fling(page, 700, 220)
      await wait(400)
    }
  })
}

async function heap(page: Page) {
  const devtools = await page.context().newCDPSession(page)
  // Without this, garbage that happens to lie around would count as growth. The heap is read
  // between the legs, so that the collection costs no frames in a ride.
  await devtools.send('HeapProfiler.collectGarbage')
  const { usedSize } = await devtools.send('Runtime.getHeapUsage')
  await devtools.detach()
  return usedSize / 1_000_000
}

declare global {
  interface Window {
    scroller: Element
  }
}

const server = await servePage('feed', { folder: 'bench/pages', publicDir: 'service/content' })
const browser = await chromium.launch({
  executablePath: process.env.CHROMIUM ?? '/usr/bin/chromium',
  args: ['--enable-gpu-benchmarking'],
})

async function open(query = '', prepare?: (page: Page) => Promise<unknown>) {
  const context = await browser.newContext({
    viewport: { width: 390, height },
    deviceScaleFactor: 2,
    hasTouch: true,
    isMobile: true,
  })
  const page = await context.newPage()
  await prepare?.(page)
  await page.goto(server.url + query)
  await page.locator('img').nth(1).waitFor()
  await page.evaluate(() => {
    // In the feed, the element around the first list scrolls; the bare page has no list, and there
    // the document itself does. Both are then ridden by the same code.
    window.scroller = document.querySelector('ul')?.parentElement ?? document.scrollingElement!
  })
  return page
}

/**
 * The bare page has to stay last, since `results.at(-1)` takes it as the measure, and to keep its
 * name, by which the table leaves out its budget row.
 */
const pages = {
  Tavo: await open(),
  'with videos': await open('?videos'),
  'bare page': await open('', page =>
    page.route('**/', request => request.fulfill({ contentType: 'text/html', body: barePage })),
  ),
}
const results = Object.entries(pages).map(([name, page]) => ({
  name,
  page,
  legs: [] as Ride[],
  heaps: [] as number[],
}))
for (let leg = 0; leg < legs; leg++)
  for (const { page, legs, heaps } of results) {
    // A page in the background gets no regular frames, so each has to be in front for its own leg.
    await page.bringToFront()
    legs.push(await throughScreens(browser, page))
    heaps.push(await heap(page))
  }

console.log(`${legs * screensOfLeg} screens of a feed, the processor slowed ${slowness} times`)
const row = (...cells: (string | number)[]) =>
  console.log(cells.map(cell => String(cell).padEnd(27)).join(''))
row('', 'frames a second', 'longest pause', 'blank frames', 'elements', 'heap, MB')
/** Whatever else the machine does only makes a figure worse, and what the page itself does comes in each turn: the best counts. */
function figures(legs: readonly Ride[]) {
  // For the rate, more is better, so it goes in and comes out negated: legs with 50 and 58 frames
  // a second give -58 as the least, and so 58. Each figure picks its own best leg, so the three
  // may come from different ones.
  const least = (badness: (leg: Ride) => number) => Math.min(...legs.map(badness))
  return {
    rate: -least(leg => -leg.frames / leg.seconds),
    pause: least(leg => leg.pause),
    blank: least(leg => leg.blank),
  }
}
const bare = figures(results.at(-1)!.legs)
for (const { name, page, legs, heaps } of results) {
  const { rate, pause, blank } = figures(legs)
  // Counted once all legs are over, so rows that pile up on the way down would show here.
  const elements = await page.evaluate(() => document.querySelectorAll('*').length)
  const sizes = heaps.map(size => size.toFixed(1)).join(' ')
  row(name, rate.toFixed(1), `${pause.toFixed(0)} ms`, blank, elements, sizes)
  if (name === 'bare page') continue
  // If the bare page's longest pause is 40 ms, it counts as 67, and 90 ms make a ratio of 1.34,
  // within the budget. For blank frames the tolerance changes nothing, as a tenth of zero is zero:
  // a single one in the best leg misses.
  row(
    '  budget',
    atLeast(budgets.rate, rate / bare.rate, ' of the last'),
    atMost(budgets.pause, pause / Math.max(unseen, bare.pause), ' times the last'),
    atMost(0, blank),
    atMost(budgets.elements, elements),
    'no growth',
  )
}
await browser.close()
await server.stop()
