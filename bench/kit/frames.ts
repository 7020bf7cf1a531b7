import type { Browser, Page } from '@playwright/test'

interface TraceEvent {
  name: string
  cat: string
  pid: number
  ts: number
  args?: {
    frame_reporter?: { state?: string; frame_sequence: number; has_missing_content?: boolean }
  }
}

declare global {
  interface Window {
    chrome: {
      gpuBenchmarking: { pointerActionSequence(fingers: object[], done: () => void): void }
    }
  }
}

/**
 * A finger that throws the page, up or down. Touches by the developer tools would wait for the page before each move.
 * Needs a browser with --enable-gpu-benchmarking.
 */
export const fling = (page: Page, from: number, to: number) =>
  page.evaluate(
    ([from, to]) =>
      new Promise<void>(lifted => {
        const moves = Array.from({ length: 12 }, (_, i) => ({
          name: 'pointerMove',
          x: 200,
          y: from + ((to - from) * (i + 1)) / 12,
        }))
        const actions = [{ name: 'pointerDown', x: 200, y: from }, ...moves, { name: 'pointerUp' }]
        window.chrome.gpuBenchmarking.pointerActionSequence([{ source: 'touch', actions }], lifted)
      }),
    [from, to] as const,
  )

export interface Ride {
  seconds: number
  frames: number
  /** Frames of which a part was not drawn yet. */
  blank: number
  /** The longest time without a frame, in milliseconds. */
  pause: number
}

/**
 * The frames that reach the screen while something is done, with the processor slowed so many times. A page that knows
 * better when it begins makes the mark "begin" by itself; `length`, in milliseconds, is how long it counts from there.
 */
export async function watchFrames(
  browser: Browser,
  page: Page,
  slowness: number,
  act: () => Promise<unknown>,
  length?: number,
): Promise<Ride> {
  const devtools = await page.context().newCDPSession(page)
  await browser.startTracing(page, { categories: ['cc', 'benchmark', 'blink.user_timing'] })
  await devtools.send('Emulation.setCPUThrottlingRate', { rate: slowness })
  await page.evaluate(() => performance.mark('begin'))
  await act()
  await page.evaluate(() => performance.mark('end'))
  await devtools.send('Emulation.setCPUThrottlingRate', { rate: 1 })
  const { traceEvents } = JSON.parse((await browser.stopTracing()).toString()) as {
    traceEvents: TraceEvent[]
  }
  await devtools.detach()

  const mark = (name: string) =>
    traceEvents.findLast(event => event.name === name && event.cat === 'blink.user_timing')!
  const begin = mark('begin')
  const end = length === undefined ? mark('end').ts : begin.ts + length * 1000
  const frames = new Map<number, { time: number; isBlank: boolean }>() // one frame has several reports
  for (const { name, pid, ts, args } of traceEvents) {
    const report = name === 'PipelineReporter' ? args?.frame_reporter : undefined
    if (pid !== begin.pid || ts < begin.ts || ts > end || !report?.state?.startsWith('STATE_PRESENTED'))
      continue
    const known = frames.get(report.frame_sequence)
    frames.set(report.frame_sequence, {
      time: Math.min(ts, known?.time ?? ts),
      isBlank: known?.isBlank || report.has_missing_content === true,
    })
  }
  const times = [begin.ts, ...[...frames.values()].map(({ time }) => time).sort((a, b) => a - b), end]
  return {
    seconds: (end - begin.ts) / 1_000_000,
    frames: frames.size,
    blank: [...frames.values()].filter(({ isBlank }) => isBlank).length,
    pause: Math.max(...times.slice(1).map((time, i) => time - times[i]!)) / 1000,
  }
}
