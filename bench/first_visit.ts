// The welcome page on a first visit beside an empty React page: the processor slowed four times, a line like 4G.
import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { type Browser, chromium } from '@playwright/test'
import react from '@vitejs/plugin-react'
import fastify from 'fastify'
import { build } from 'vite'
import { appFiles, filesIn } from '../service/kit/app_files'
import { startService } from '../service/service'
import { atMost } from './kit/budget'
import { within } from './kit/expecting'
import { takePhone } from './kit/plain_page'

const rounds = 7
const slowness = 4
/**
 * The latency is in milliseconds, the throughputs in bytes a second: 9,000,000 / 8 × 0.9 =
 * 1,012,500 down.
 */
const line = {
  offline: false,
  latency: 70,
  downloadThroughput: (9_000_000 / 8) * 0.9,
  uploadThroughput: 187_500,
}
/** How many times as long as the empty page; and the size, which no machine changes. */
const budgets = { paint: 1.3, thread: 3, scripts: 130 }

interface Visit {
  /** Seconds until something is on the screen. */
  paint: number
  /** Seconds of work on the main thread until the page is complete. */
  thread: number
  /** KiB over the line. */
  scripts: number
}

/**
 * Loads the address once and returns when `text` is on the page. The loop has no end of its own;
 * the callers' `within` gives up on it after a minute.
 */
async function visit(browser: Browser, address: string, text: string): Promise<Visit> {
  const phone = await takePhone(browser)
  const { events, send, read } = await phone.openPage()
  // All of this has to be set before the page is called up: otherwise the first requests would
  // leave no events, and part of the loading would run at full speed.
  await send('Network.enable')
  await send('Performance.enable')
  await send('Network.emulateNetworkConditions', line)
  await send('Emulation.setCPUThrottlingRate', { rate: slowness })
  await send('Page.navigate', { url: address })
  let metrics: { name: string; value: number }[]
  // Seldom, since looking for the text is work on the main thread, too.
  do {
    await new Promise(settled => setTimeout(settled, 3000))
    // Read before the text is looked for, so the last look isn't in the figure, though earlier
    // ones are. A page that is complete after 4 s is noticed at the second look, after about 6,
    // and what it did until then counts as well.
    metrics = (await send<{ metrics: typeof metrics }>('Performance.getMetrics')).metrics
  } while (!(await read<string>("document.body?.innerText ?? ''")).includes(text))
  const paint = await read<number>("performance.getEntriesByName('first-contentful-paint')[0].startTime")
  await phone.giveBack()
  // Only the response tells that a request is for a script, and only the end of loading tells its
  // size. The request's id joins the two.
  const scripts = new Set(
    events
      .filter(({ method, params }) => method === 'Network.responseReceived' && params.type === 'Script')
      .map(({ params }) => params.requestId),
  )
  // The paint comes in milliseconds and is turned into seconds; `TaskDuration` is in seconds
  // already.
  return {
    paint: paint / 1000,
    thread: metrics.find(({ name }) => name === 'TaskDuration')!.value,
    scripts:
      events
        .filter(({ method, params }) => method === 'Network.loadingFinished' && scripts.has(params.requestId))
        .reduce((sum, { params }) => sum + params.encodedDataLength, 0) / 1024,
  }
}

/**
 * The empty page is built anew for each run into a folder of its own, which is removed at the end.
 */
const outDir = await mkdtemp(join(tmpdir(), 'empty-'))
await build({
  configFile: false,
  root: 'bench/pages',
  logLevel: 'warn',
  plugins: [react()],
  build: {
    outDir,
    emptyOutDir: true,
    target: 'es2024',
    rolldownOptions: { input: 'bench/pages/empty.html' },
  },
})
const empty = fastify()
appFiles(empty, filesIn(outDir))
/**
 * Port 0 lets the system choose a free one, and `listen` returns the address with it.
 */
const emptyAddress = await empty.listen({ host: '127.0.0.1', port: 0 })
const tavo = await startService()
const browser = await chromium.launch({ executablePath: process.env.CHROMIUM ?? 'chromium' })

const visits = { tavo: [] as Visit[], empty: [] as Visit[] }
// The two pages alternate, so that a machine that grows slower during the run burdens both alike.
for (let round = 0; round < rounds; round++) {
  visits.empty.push(await within('the empty page', visit(browser, `${emptyAddress}/empty.html`, 'Tavo')))
  visits.tavo.push(await within('the welcome page', visit(browser, tavo.address, 'I have an account')))
}
await browser.close()
await Promise.all([tavo.close(), empty.close(), rm(outDir, { recursive: true })])

console.log('First visit         Tavo     empty page  ratio   budget')
for (const [title, key, unit] of [
  ['first paint', 'paint', 's'],
  ['main thread', 'thread', 's'],
  ['scripts', 'scripts', 'KiB'],
] as const) {
  // Of seven sorted values, index 3 is the middle one. `map` makes a new list, so sorting leaves
  // the visits in their order.
  const median = (list: Visit[]) => list.map(each => each[key]).sort((a, b) => a - b)[rounds >> 1]!
  const [ours, theirs] = [median(visits.tavo), median(visits.empty)]
  const show = (value: number) => (unit === 's' ? `${value.toFixed(2)} s` : `${value.toFixed(0)} KiB`)
  // Times are judged by their ratio: 1.2 s to the first paint beside 1.0 s is within 1.3. The
  // scripts are judged by Tavo's own size, and their ratio is only shown.
  console.log(
    `${title.padEnd(20)}${show(ours).padEnd(9)}${show(theirs).padEnd(12)}${(ours / theirs).toFixed(1).padEnd(8)}${key === 'scripts' ? atMost(budgets[key], ours, ` ${unit}`) : atMost(budgets[key], ours / theirs, ' times as long')}`,
  )
}
