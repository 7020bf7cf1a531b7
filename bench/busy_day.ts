// A hundred messages a second, and a few, in an open chat: what they cost the page's own thread beside a dot that moves.
// It is the time of the processor that counts, so that other programs hardly matter.
import { chromium } from '@playwright/test'
import { Controls, hearsNews, signIn } from '../journeys/tavo'
import { startService } from '../service/service'
import { atMost } from './kit/budget'
import { within } from './kit/expecting'

const rates = [0, 10, 100]
const seconds = 3
const rounds = 3
/** How many times the work of the dot alone, which a phone draws sixty times a second without any trouble. */
const budget = 5

interface TraceEvent {
  name: string
  cat: string
  pid: number
  tid: number
  ts: number
  tdur?: number
}

const service = await startService()
const controls = new Controls(service.address)
const browser = await chromium.launch({ executablePath: process.env.CHROMIUM ?? 'chromium' })
const page = await browser.newPage({
  baseURL: service.address,
  viewport: { width: 390, height: 844 },
  hasTouch: true,
  isMobile: true,
})
await signIn(page, controls)
const { userId: memberId } = await controls.ask('POST', 'logins', { username: 'mira' })
await hearsNews(controls, memberId)
const { items } = await controls.as('mira', 'GET', 'chats')
const { peer, lastMessage } = items[2]
await page.goto('/chats')
await page.getByRole('button', { name: peer.displayName }).tap()
await page.getByRole('textbox').waitFor()
await page.evaluate(() => {
  const dot = document.body.appendChild(document.createElement('p'))
  dot.textContent = '.'
  dot.style.cssText = 'position: fixed; top: 0'
  dot.animate([{ left: 0 }, { left: '300px' }], { duration: 2000, iterations: Number.POSITIVE_INFINITY })
})

let said = 0
async function say() {
  const number = ++said
  const time = new Date().toISOString()
  const message = {
    ...lastMessage,
    id: `f${String(number).padStart(8, '0')}`,
    clientMessageId: `said ${number}`,
    senderId: peer.id,
    text: `Line ${number}`,
    createdAt: time,
    updatedAt: time,
  }
  await controls.ask('POST', 'events', { memberId, name: 'message:new', payload: { message } })
}

/** Milliseconds of work in each second. */
async function work(rate: number) {
  await browser.startTracing(page, { categories: ['toplevel', 'blink.user_timing'] })
  await page.evaluate(() => performance.mark('begin'))
  const begin = performance.now()
  const passed = () => (performance.now() - begin) / 1000
  const news: Promise<void>[] = []
  while (passed() < seconds) {
    while (news.length < passed() * rate) news.push(say())
    await new Promise(resolve => setTimeout(resolve, 10))
  }
  await Promise.all(news)
  if (rate > 0)
    await within('the last line', page.getByText(`Line ${said}`).last().waitFor({ state: 'visible' }))
  const length = passed()
  const { traceEvents } = JSON.parse((await browser.stopTracing()).toString()) as {
    traceEvents: TraceEvent[]
  }
  const mark = traceEvents.find(({ name, cat }) => name === 'begin' && cat === 'blink.user_timing')!
  const tasks = traceEvents.filter(
    ({ name, pid, tid, ts }) =>
      pid === mark.pid && tid === mark.tid && ts >= mark.ts && name.endsWith('::RunTask'),
  )
  return tasks.reduce((sum, { tdur = 0 }) => sum + tdur, 0) / 1000 / length
}

const found = new Map(rates.map(rate => [rate, [] as number[]]))
for (let round = 0; round < rounds; round++) for (const [rate, works] of found) works.push(await work(rate))
await browser.close()
await service.close()

const median = (rate: number) => found.get(rate)!.toSorted((a, b) => a - b)[rounds >> 1]!
console.log('Messages a second   work in each second   times the dot alone   budget')
for (const rate of rates) {
  const times = median(rate) / median(0)
  const cells = [
    `${rate}`.padEnd(20),
    `${median(rate).toFixed(0)} ms`.padEnd(22),
    times.toFixed(1).padEnd(22),
  ]
  console.log(`${cells.join('')}${rate ? atMost(budget, times) : ''}`)
}
