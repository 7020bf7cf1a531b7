// A hundred messages a second, and a few, in an open chat: what they cost the page's own thread beside a dot that moves.
// It is the time of the processor that counts, so that other programs hardly matter. Then what the member feels: how soon
// a flooded chat is left, and the menu of a flooded stream opens, beside the same while nobody writes.
import { setTimeout as wait } from 'node:timers/promises'
import { chromium, type Locator } from '@playwright/test'
import { Controls, hearsNews, signIn } from '../journeys/tavo'
import { startService } from '../service/service'
import { atMost } from './kit/budget'
import { within } from './kit/expecting'

const rates = [0, 10, 100]
const seconds = 3
const rounds = 5
const slowness = 4
/** How many times the work of the dot alone, which a phone draws sixty times a second without any trouble. */
const budget = 5

/** How many times as long as while nobody writes an answer to a tap may take. */
const longestWait = 2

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
  // Once it keeps the app, its screens are read ahead, right among the messages.
  serviceWorkers: 'block',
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

/** Says so many things a second until it is stopped. */
function flood(rate: number, say: () => Promise<void>) {
  const begin = performance.now()
  const news: Promise<void>[] = []
  const timer = setInterval(() => {
    while (news.length < ((performance.now() - begin) / 1000) * rate) news.push(say())
  }, 10)
  return async () => {
    clearInterval(timer)
    await Promise.all(news)
  }
}

/** Milliseconds of work in each second. */
async function work(rate: number) {
  await browser.startTracing(page, { categories: ['toplevel', 'blink.user_timing'] })
  await page.evaluate(() => performance.mark('begin'))
  const begin = performance.now()
  const stop = flood(rate, say)
  await wait(seconds * 1000)
  await stop()
  if (rate > 0)
    await within('the last line', page.getByText(`Line ${said}`).last().waitFor({ state: 'visible' }))
  const length = (performance.now() - begin) / 1000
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

const devtools = await page.context().newCDPSession(page)
await devtools.send('Emulation.setCPUThrottlingRate', { rate: slowness })

/** Seconds from the tap on a button until the page shows what it leads to, amid so many news a second. */
async function answer(rate: number, say: () => Promise<void>, button: string, shown: Locator) {
  const stop = flood(rate, say)
  await wait(1000)
  const begin = performance.now()
  await page.getByRole('button', { name: button, exact: true }).tap()
  await within(`the answer to "${button}"`, shown.waitFor())
  const passed = (performance.now() - begin) / 1000
  await stop()
  return passed
}

const openChat = page.getByRole('button', { name: peer.displayName })
const [stream] = await controls.as('mira', 'GET', 'live')
async function sayInStream() {
  const number = ++said
  const message = {
    id: `f${String(number).padStart(8, '0')}`,
    streamId: stream.id,
    author: stream.host,
    text: `Line ${number}`,
    createdAt: new Date().toISOString(),
  }
  await controls.ask('POST', 'events', { memberId, name: 'live:chat', payload: { message } })
}

const menu = page.getByRole('button', { name: 'Picture in picture' })
const waits = [
  { what: 'Back from a chat with 10 messages a second', quiet: [] as number[], busy: [] as number[] },
  { what: 'The menu of a stream with 25 lines a second', quiet: [] as number[], busy: [] as number[] },
] as const
for (let round = 0; round < rounds; round++)
  for (const [kind, rate] of [
    ['quiet', 0],
    ['busy', 10],
  ] as const) {
    waits[0][kind].push(await answer(rate, say, 'Back', openChat))
    await openChat.tap()
    await page.getByRole('textbox').waitFor()
  }
await page.goto(`/live/${stream.id}`)
for (let round = 0; round < rounds; round++)
  for (const [kind, rate] of [
    ['quiet', 0],
    ['busy', 25],
  ] as const) {
    waits[1][kind].push(await answer(rate, sayInStream, 'More', menu))
    await page.keyboard.press('Escape')
    await menu.waitFor({ state: 'hidden' })
  }
await browser.close()
await service.close()

/** Whatever else the machine does only adds to a figure. */
const lowerQuartile = (figures: readonly number[]) => figures.toSorted((a, b) => a - b)[figures.length >> 2]!
console.log('Messages a second   work in each second   times the dot alone   budget')
for (const rate of rates) {
  const times = lowerQuartile(found.get(rate)!) / lowerQuartile(found.get(0)!)
  const cells = [
    `${rate}`.padEnd(20),
    `${lowerQuartile(found.get(rate)!).toFixed(0)} ms`.padEnd(22),
    times.toFixed(1).padEnd(22),
  ]
  console.log(`${cells.join('')}${rate ? atMost(budget, times) : ''}`)
}

console.log('\nThe processor slowed 4 times                   amid news   while nobody writes   budget')
for (const { what, busy, quiet } of waits) {
  const [found, peer] = [busy, quiet].map(lowerQuartile) as [number, number]
  const cells = [what.padEnd(46), `${found.toFixed(2)} s`.padEnd(12), `${peer.toFixed(2)} s`.padEnd(22)]
  console.log(`${cells.join('')}${atMost(longestWait, found / peer, ' times as long')}`)
}
