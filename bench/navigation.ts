// Frames that reach the screen while pages move, with the processor slowed four times, beside a bare
// page that moves one element in the same way. Each movement is made by turns on both, several times.
import { type Browser, type CDPSession, chromium, type Page } from '@playwright/test'
import { servePage } from '../journeys/pages/serve'
import { atLeast } from './kit/budget'

/**
 * Odd, so the median is a round that was really measured: the fourth of seven sorted values.
 */
const rounds = 7
const slowness = 4

/**
 * Answers both kinds of movement. A click slides the box out through the CSS transition. A
 * dragging finger switches the transition off, so that the box follows each move directly instead
 * of trailing behind by 0.3 s.
 */
const barePage = `
  <style>
    body { margin: 0; overflow: hidden; touch-action: none }
    div { position: fixed; inset: 0; background: #345; transition: transform 0.3s cubic-bezier(0.2, 0, 0, 1) }
  </style>
  <div></div>
  <script>
    const box = document.querySelector('div')
    let from
    onpointerdown = event => { from = event.clientX }
    onpointermove = event => {
      box.style.transition = 'none'
      box.style.transform = 'translateX(' + (event.clientX - from) + 'px)'
    }
    onclick = () => { box.style.transform = 'translateX(100%)' }
  </script>`

interface Movement {
  name: string
  /** Puts Tavo's page where the movement starts. */
  prepare: (page: Page) => Promise<unknown>
  /**
   * In CSS pixels of a screen 390 wide and 844 high. Swiping back starts at x = 5, close to the
   * left edge.
   */
  from: [x: number, y: number]
  /** Where the finger goes. Absent: it only taps, and the movement is a transition. */
  toX?: number
}

const movements: Movement[] = [
  { name: 'open a page', prepare: page => page.evaluate(() => window.nav.go('/search')), from: [120, 160] },
  {
    name: 'swipe back',
    prepare: page =>
      page.evaluate(() => {
        // Swiping back needs a page underneath, so `/search` is put in place before the post is
        // pushed over it.
        window.nav.go('/search')
        // Not awaited here. The wait for every page's phase to be "here", before the measurement,
        // covers this movement.
        void window.nav.push('/posts/1')
      }),
    from: [5, 400],
    toX: 300,
  },
  {
    name: 'swipe to the next tab',
    prepare: page => page.evaluate(() => window.nav.go('/search')),
    from: [340, 400],
    toX: 60,
  },
]

/**
 * The part of a Chromium trace event that is read here. `ts` is in microseconds.
 */
interface TraceEvent {
  name: string
  cat: string
  pid: number
  ts: number
  args?: { frame_reporter?: { state?: string; frame_sequence: number } }
}

const wait = (milliseconds: number) => new Promise(resolve => setTimeout(resolve, milliseconds))

/**
 * The finger's place follows from the time passed, not from the number of steps, so a swipe takes
 * about 600 ms however late the timers fire. From 5 to 300, after 300 ms, `part` is 0.5 and x is
 * 152.5.
 */
async function swipe(devtools: CDPSession, [x, y]: [number, number], toX: number) {
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', touchPoints: { x: number; y: number }[]) =>
    devtools.send('Input.dispatchTouchEvent', { type, touchPoints })
  await touch('touchStart', [{ x, y }])
  const started = performance.now()
  // `Math.min` makes `part` exactly 1 in the last round, so the final move lands on `toX` and the
  // loop ends.
  for (let part = 0; part < 1; ) {
    await wait(8)
    part = Math.min(1, (performance.now() - started) / 600)
    // Not awaited: a slow page would otherwise hold back the next move, and the finger would slow
    // down with it.
    void touch('touchMove', [{ x: x + (toX - x) * part, y }])
  }
  await touch('touchEnd', [])
}

/** Frames a second, and the longest time without one, from the first touch to the end of the movement. */
async function measure(browser: Browser, page: Page, { from, toX }: Movement) {
  const devtools = await page.context().newCDPSession(page)
  // The names of the marks that bound the measurement. A tap counts from its click to the end of
  // the transition. A swipe counts from the first move to the lifting of the finger, so what the
  // page does after that is left out.
  const [first, last] = toX === undefined ? ['click', 'transitionend'] : ['pointermove', 'pointerup']
  // Tavo's page is not reloaded between rounds. A mark left from an earlier one would end the wait
  // for `last` at once.
  await page.evaluate(() => performance.clearMarks())
  await wait(300)
  // The first two categories bring the reports on frames, the third the marks that the page sets.
  await browser.startTracing(page, { categories: ['cc', 'benchmark', 'blink.user_timing'] })
  await devtools.send('Emulation.setCPUThrottlingRate', { rate: slowness })
  if (toX === undefined) await page.touchscreen.tap(...from)
  else await swipe(devtools, from, toX)
  await page.waitForFunction(name => performance.getEntriesByName(name).length, last)
  // Leaves time for frames begun before the last mark to be shown and reported.
  await wait(300)
  // Back to full speed, so that reloading and preparing the next round is not slowed.
  await devtools.send('Emulation.setCPUThrottlingRate', { rate: 1 })
  const { traceEvents } = JSON.parse((await browser.stopTracing()).toString()) as {
    traceEvents: TraceEvent[]
  }
  await devtools.detach()

  // `find` takes the earliest match, which matters for a swipe: each `pointermove` sets a mark,
  // and only the first is the beginning.
  const begin = traceEvents.find(event => event.name === first && event.cat === 'blink.user_timing')!
  const end = traceEvents.find(event => event.name === last && event.cat === 'blink.user_timing')!
  const frames = new Map<number, number>() // one frame has several reports
  for (const { name, pid, ts, args } of traceEvents) {
    const report = name === 'PipelineReporter' ? args?.frame_reporter : undefined
    // Leaves out other processes, frames outside the two marks, and frames that never reached the
    // screen. The prefix admits every state that begins with "STATE_PRESENTED".
    if (pid !== begin.pid || ts < begin.ts || ts > end.ts || !report?.state?.startsWith('STATE_PRESENTED'))
      continue
    // The earliest report stands for the frame, so several reports neither raise the count nor
    // shift its time.
    frames.set(report.frame_sequence, Math.min(ts, frames.get(report.frame_sequence) ?? ts))
  }
  // The two marks stand at the ends, so a delay before the first frame or after the last counts as
  // a pause. With marks at 0 and 60,000 and frames at 16,000 and 48,000, the gaps are 16, 32 and
  // 12 ms: the pause is 32 ms, the rate 33.3.
  const times = [begin.ts, ...[...frames.values()].sort((a, b) => a - b), end.ts]
  return {
    rate: (frames.size / (end.ts - begin.ts)) * 1_000_000,
    pause: Math.max(...times.slice(1).map((time, i) => time - times[i]!)) / 1000,
  }
}

function median(values: number[]) {
  // Sorts the list it is given in place. The callers pass fresh ones made by `map`, so the results
  // keep their order.
  return values.sort((a, b) => a - b)[Math.floor(values.length / 2)]!
}

const server = await servePage('navigation')
const browser = await chromium.launch({ executablePath: process.env.CHROMIUM ?? '/usr/bin/chromium' })
const phone = { viewport: { width: 390, height: 844 }, deviceScaleFactor: 2, hasTouch: true, isMobile: true }

async function open(prepare?: (page: Page) => Promise<unknown>) {
  const page = await (await browser.newContext(phone)).newPage()
  // Before the page is opened, because a route has to be in place to answer the very first
  // request.
  await prepare?.(page)
  // Runs again in each new document, so the bare page still sets its marks after a reload.
  // Listening on the window in the capture phase hears an event even if an element stops it later.
  await page.addInitScript(() => {
    window.startSession = 'in'
    for (const name of ['click', 'transitionend', 'pointermove', 'pointerup'])
      addEventListener(
        name,
        event => {
          // Transitions of other properties, such as a fade, would end the measurement too early.
          // Clicks and pointer events have no `propertyName` and always pass.
          if (!('propertyName' in event) || event.propertyName === 'transform') performance.mark(name)
        },
        { capture: true },
      )
  })
  await page.goto(server.url)
  return page
}

const tavo = await open()
// `nav` comes with a file of its own.
await tavo.waitForFunction(() => window.nav !== undefined)
await tavo.waitForFunction(() => window.nav.location === '/reels')
const bare = await open(page =>
  page.route('**/*', request => request.fulfill({ contentType: 'text/html', body: barePage })),
)

console.log(`Frames a second on the screen (longest pause), the processor slowed ${slowness} times`)
console.log(`${'movement'.padEnd(24)}${'Tavo'.padEnd(18)}${'bare page'.padEnd(18)}${'ratio'.padEnd(8)}budget`)
for (const movement of movements) {
  const results = {
    tavo: [] as { rate: number; pause: number }[],
    bare: [] as { rate: number; pause: number }[],
  }
  for (let round = 0; round < rounds; round++) {
    // Puts the box back. After a tap it stays at 100%, and a second tap would start no transition,
    // so `transitionend` would never come.
    await bare.reload()
    results.bare.push(await measure(browser, bare, movement))
    await movement.prepare(tavo)
    // Otherwise the end of the preparing movement would run into the measured one.
    await tavo.waitForFunction(() => window.nav.pages.every(page => page.phase === 'here'))
    results.tavo.push(await measure(browser, tavo, movement))
  }
  // Rate and pause get medians of their own, which may come from different rounds.
  const [ours, theirs] = [results.tavo, results.bare].map(list => ({
    rate: median(list.map(({ rate }) => rate)),
    pause: median(list.map(({ pause }) => pause)),
  })) as [{ rate: number; pause: number }, { rate: number; pause: number }]
  const cell = ({ rate, pause }: { rate: number; pause: number }) =>
    `${rate.toFixed(0)} (${pause.toFixed(0)} ms)`.padEnd(18)
  console.log(
    `${movement.name.padEnd(24)}${cell(ours)}${cell(theirs)}${(ours.rate / theirs.rate).toFixed(2).padEnd(8)}${atLeast(0.9, ours.rate / theirs.rate)}`,
  )
}
await browser.close()
await server.stop()
