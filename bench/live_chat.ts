// An hour of busy chat in a stream: two lines a second, and what it costs. The frames are counted with the processor
// slowed four times, beside those of the same stream while nobody talks.
import { chromium } from '@playwright/test'
import { filmingDevices } from '../journeys/fake_camera'
import { Controls, hearsNews, signIn } from '../journeys/tavo'
import { startService } from '../service/service'
import { within } from './kit/expecting'
import { watchFrames } from './kit/frames'

const linesAnHour = 7_200
const slowness = 4
const seconds = 10
const authors = 40

const service = await startService()
const controls = new Controls(service.address)
const browser = await chromium.launch({
  executablePath: process.env.CHROMIUM ?? 'chromium',
  args: filmingDevices,
})
const page = await browser.newPage({
  baseURL: service.address,
  viewport: { width: 390, height: 844 },
  hasTouch: true,
  isMobile: true,
})
await signIn(page, controls)
const { userId: memberId } = await controls.ask('POST', 'logins', { username: 'mira' })
await hearsNews(controls, memberId)
const [stream] = await controls.as('mira', 'GET', 'live')
await page.goto(`/live/${stream.id}`)
const chat = page.getByRole('log')
await within(
  'the picture',
  page.waitForFunction(() => document.querySelector('video:not([inert])')),
)
await within('the first line', chat.waitFor())

let said = 0
async function say() {
  const number = ++said
  const author = { ...stream.host, id: `author ${number % authors}`, username: `author${number % authors}` }
  const message = {
    id: `f${String(number).padStart(8, '0')}`,
    streamId: stream.id,
    author: { ...author, displayName: `Author ${number % authors}` },
    text: number % 10 === 0 ? `Line ${number} for @author${(number + 1) % authors}` : `Line ${number}`,
    createdAt: new Date().toISOString(),
  }
  await controls.ask('POST', 'events', { memberId, name: 'live:chat', payload: { message } })
}

async function sayMany(count: number) {
  for (let i = 0; i < count; i++) await say()
  await within('the last line', page.getByText(`Line ${said}`).first().waitFor({ state: 'attached' }))
}

const devtools = await page.context().newCDPSession(page)
async function heap() {
  await devtools.send('HeapProfiler.collectGarbage')
  return (await devtools.send('Runtime.getHeapUsage')).usedSize / 2 ** 20
}

const row = (...cells: string[]) => console.log(cells.map(cell => cell.padEnd(32)).join(''))
row('The chat of a stream', 'measured', 'peer', 'budget')

await sayMany(1_000)
const early = await heap()
await sayMany(linesAnHour - said)
const late = await heap()
const rows = await chat.locator('p').count()
row('rows after an hour', `${rows}`, '', '200')
row(
  'heap after an hour',
  `${late.toFixed(1)} MiB`,
  `after 1,000 lines: ${early.toFixed(1)} MiB`,
  '1 MiB more',
)

/** Rows that change while so many lines come, each once for each. */
const changed = await page.evaluateHandle(() => {
  const counted = { rows: 0 }
  new MutationObserver(records => {
    const rows = new Set<Node>()
    for (const { target, addedNodes } of records) {
      for (const each of addedNodes) rows.add(each)
      const row = (target instanceof Element ? target : target.parentElement)?.closest(
        '[role="log"] > div > *',
      )
      if (row) rows.add(row)
    }
    counted.rows += rows.size
  }).observe(document.querySelector('[role="log"]')!, { subtree: true, childList: true, characterData: true })
  return counted
})
await sayMany(100)
const drawn = (await changed.evaluate(({ rows }) => rows)) / 100
row('rows drawn for a line', drawn.toFixed(2), '', '1')

// Over a video of 30 frames a second the browser shows the whole page as often. Something else moves instead.
await page.addStyleTag({ content: 'video { display: none }' })
await page.evaluate(() => {
  const dot = document.body.appendChild(document.createElement('p'))
  dot.textContent = '.'
  dot.style.cssText = 'position: fixed; top: 0'
  dot.animate([{ left: 0 }, { left: '300px' }], { duration: 2000, iterations: Number.POSITIVE_INFINITY })
})

const wait = () => new Promise(resolve => setTimeout(resolve, 500))
async function framesWhile(act: () => Promise<unknown>) {
  const { frames, seconds: length } = await watchFrames(browser, page, slowness, async () => {
    for (let i = 0; i < seconds * 2; i++) await Promise.all([act(), wait()])
  })
  return frames / length
}
const quiet = await framesWhile(async () => {})
const busy = await framesWhile(say)
row('frames a second', busy.toFixed(1), `nobody talks: ${quiet.toFixed(1)}`, '54')

await browser.close()
await service.close()
process.exit()
