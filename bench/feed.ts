// A feed of 1,000 posts, flung through for 100 screens with the processor slowed four times, beside a bare page that
// holds 1,000 pictures and nothing else; and the same feed with videos, of which one plays where the ride rests. They
// take turns.
import { type Browser, chromium, type Page } from '@playwright/test'
import { servePage } from '../journeys/pages/serve'

const legs = 5
const screensOfLeg = 20
const slowness = 4
const height = 844
const budgets = { rate: 58, pause: 100, elements: 1500 }

const barePage = `
  <meta name="viewport" content="width=device-width, initial-scale=1">
  <style>body { margin: 0; background: #000 } img { display: block; width: 100%; height: 600px; object-fit: cover }</style>
  ${Array.from({ length: 1000 }, (_, i) => `<img loading="lazy" decoding="async" src="/portraits/${String((i % 48) + 1).padStart(2, '0')}.webp?${i}">`).join('')}`

interface TraceEvent {
  name: string
  cat: string
  pid: number
  ts: number
  args?: {
    frame_reporter?: { state?: string; frame_sequence: number; has_missing_content?: boolean }
  }
}

const wait = (milliseconds: number) => new Promise(resolve => setTimeout(resolve, milliseconds))

/** A finger that throws the page upwards. One of the developer tools would wait for the page before each move. */
const fling = (page: Page) =>
  page.evaluate(
    () =>
      new Promise<void>(lifted => {
        const moves = Array.from({ length: 12 }, (_, i) => ({ name: 'pointerMove', x: 200, y: 660 - 40 * i }))
        const actions = [{ name: 'pointerDown', x: 200, y: 700 }, ...moves, { name: 'pointerUp' }]
        window.chrome.gpuBenchmarking.pointerActionSequence([{ source: 'touch', actions }], lifted)
      }),
  )

interface Leg {
  seconds: number
  frames: number
  /** Frames of which a part was not drawn yet. */
  blank: number
  /** The longest time without a frame, in milliseconds. */
  pause: number
}

async function throughScreens(browser: Browser, page: Page): Promise<Leg> {
  const devtools = await page.context().newCDPSession(page)
  const place = () => page.evaluate(() => window.scroller.scrollTop)
  const end = (await place()) + screensOfLeg * height
  await browser.startTracing(page, { categories: ['cc', 'benchmark', 'blink.user_timing'] })
  await devtools.send('Emulation.setCPUThrottlingRate', { rate: slowness })
  await page.evaluate(() => performance.mark('begin'))
  while ((await place()) < end) {
    await fling(page)
    await wait(400)
  }
  await page.evaluate(() => performance.mark('end'))
  await devtools.send('Emulation.setCPUThrottlingRate', { rate: 1 })
  const { traceEvents } = JSON.parse((await browser.stopTracing()).toString()) as {
    traceEvents: TraceEvent[]
  }
  await devtools.detach()

  const mark = (name: string) =>
    traceEvents.findLast(event => event.name === name && event.cat === 'blink.user_timing')!
  const [begin, last] = [mark('begin'), mark('end')]
  const frames = new Map<number, { time: number; isBlank: boolean }>() // one frame has several reports
  for (const { name, pid, ts, args } of traceEvents) {
    const report = name === 'PipelineReporter' ? args?.frame_reporter : undefined
    if (pid !== begin.pid || ts < begin.ts || ts > last.ts || !report?.state?.startsWith('STATE_PRESENTED'))
      continue
    const known = frames.get(report.frame_sequence)
    frames.set(report.frame_sequence, {
      time: Math.min(ts, known?.time ?? ts),
      isBlank: known?.isBlank || report.has_missing_content === true,
    })
  }
  const times = [begin.ts, ...[...frames.values()].map(({ time }) => time).sort((a, b) => a - b), last.ts]
  return {
    seconds: (last.ts - begin.ts) / 1_000_000,
    frames: frames.size,
    blank: [...frames.values()].filter(({ isBlank }) => isBlank).length,
    pause: Math.max(...times.slice(1).map((time, i) => time - times[i]!)) / 1000,
  }
}

async function heap(page: Page) {
  const devtools = await page.context().newCDPSession(page)
  await devtools.send('HeapProfiler.collectGarbage')
  const { usedSize } = await devtools.send('Runtime.getHeapUsage')
  await devtools.detach()
  return usedSize / 1_000_000
}

declare global {
  interface Window {
    scroller: Element
    chrome: {
      gpuBenchmarking: { pointerActionSequence(fingers: object[], done: () => void): void }
    }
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
    window.scroller = document.querySelector('ul')?.parentElement ?? document.scrollingElement!
  })
  return page
}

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
  legs: [] as Leg[],
  heaps: [] as number[],
}))
for (let leg = 0; leg < legs; leg++)
  for (const { page, legs, heaps } of results) {
    await page.bringToFront()
    legs.push(await throughScreens(browser, page))
    heaps.push(await heap(page))
  }

console.log(`${legs * screensOfLeg} screens of a feed, the processor slowed ${slowness} times`)
const row = (...cells: (string | number)[]) =>
  console.log(cells.map(cell => String(cell).padEnd(17)).join(''))
row('', 'frames a second', 'longest pause', 'blank frames', 'elements', 'heap, MB')
for (const { name, page, legs, heaps } of results) {
  // Of five turns, so that another program that disturbs one does not count.
  const median = (pick: (leg: Leg) => number) => legs.map(pick).sort((a, b) => a - b)[legs.length >> 1]!
  row(
    name,
    median(leg => leg.frames / leg.seconds).toFixed(1),
    `${median(leg => leg.pause).toFixed(0)} ms`,
    median(leg => leg.blank),
    await page.evaluate(() => document.querySelectorAll('*').length),
    heaps.map(size => size.toFixed(1)).join(' '),
  )
}
row('budget', `>= ${budgets.rate}`, `<= ${budgets.pause} ms`, 0, `<= ${budgets.elements}`, 'no growth')
await browser.close()
await server.stop()
