// A video from a phone's camera, upright and in full size, with a song under it: from "Done" to the finished file,
// beside a page that only decodes and encodes the same pictures. What an Android's graphics card does can't be tried here.
import { readFileSync } from 'node:fs'
import { type Browser, chromium, type Page } from '@playwright/test'
import { servePage } from '../journeys/pages/serve'
import { atMost } from './kit/budget'

const seconds = Number(process.argv[2] ?? 10)
const rounds = 3
/** How many times as long as decoding and encoding Tavo may take. */
const budget = 1.5
/** The other page computes no colours, which Tavo does for each pixel. */
const colourBudget = 2

interface Figures {
  time: number
  pause: number
  /** The peak of the browser's memory beyond what it had before, in MB. */
  memory: number
}

interface Run {
  readonly run: (page: Page) => Promise<Omit<Figures, 'memory'>>
  readonly isPhone?: boolean
}

const phone =
  'Mozilla/5.0 (Linux; Android 10; K) AppleWebKit/537.36 (KHTML, like Gecko) Chrome/140.0.0.0 Mobile Safari/537.36'

/** The most memory that the browser's processes have ever had, in MB. */
async function peakMemory(browser: Browser) {
  const devtools = await browser.newBrowserCDPSession()
  const { processInfo } = await devtools.send('SystemInfo.getProcessInfo')
  const peak = (id: number) => Number(/VmHWM:\s+(\d+)/.exec(readFileSync(`/proc/${id}/status`, 'utf8'))![1])
  return processInfo.reduce((sum, { id }) => sum + peak(id), 0) / 1024
}

/** In a browser of its own: memory that was taken once is not given back. */
async function measure({ run, isPhone = false }: Run): Promise<Figures> {
  const browser = await chromium.launch({
    executablePath: process.env.CHROMIUM ?? 'chromium',
    // By this name, what reads films treats the browser as that of a phone, also in workers.
    args: isPhone ? [`--user-agent=${phone}`] : [],
  })
  const page = await browser.newPage()
  await page.goto(server.url)
  await page.waitForFunction(() => window.film)
  await page.evaluate(length => window.film.prepare(length), seconds)
  const before = await peakMemory(browser)
  const figures = await run(page)
  const memory = (await peakMemory(browser)) - before
  await browser.close()
  return { ...figures, memory }
}

const server = await servePage('film', { folder: 'bench/pages' })
const tavo = (isColoured: boolean) => (page: Page) =>
  page.evaluate(([length, isColoured]) => window.film.tavo(length, isColoured), [
    seconds,
    isColoured,
  ] as const)
const runs: Record<string, Run> = {
  'decode, encode': { run: page => page.evaluate(() => window.film.plain()) },
  Tavo: { run: tavo(false) },
  'Tavo, with colours': { run: tavo(true) },
  'on an Android': { run: tavo(false), isPhone: true },
  '… with colours': { run: tavo(true), isPhone: true },
}
const all = Object.keys(runs).map(() => [] as Figures[])
for (let round = 0; round < rounds; round++)
  for (const [i, run] of Object.values(runs).entries()) all[i]!.push(await measure(run))
await server.stop()

const median = (list: Figures[], key: keyof Figures) =>
  list.map(each => each[key]).sort((a, b) => a - b)[rounds >> 1]!
const plain = median(all[0]!, 'time')
console.log(`A video of ${seconds} seconds   time       ratio   longest pause   memory    budget`)
for (const [i, name] of Object.keys(runs).entries()) {
  const [time, pause, memory] = (['time', 'pause', 'memory'] as const).map(key => median(all[i]!, key))
  console.log(
    name.padEnd(25),
    `${(time! / 1000).toFixed(1)} s`.padEnd(10),
    (time! / plain).toFixed(2).padEnd(7),
    `${pause!.toFixed(0)} ms`.padEnd(15),
    `${memory!.toFixed(0)} MB`.padEnd(9),
    atMost(name.includes('colours') ? colourBudget : budget, time! / plain),
  )
}
