// The conversation of 10,000 messages beside one of 50, opened in turn with the processor slowed four times; how long the
// browser lays out Russian messages beside English ones; then a long way up, and messages that are sent.
import { chromium, type Page } from '@playwright/test'
import { Controls, signIn } from '../journeys/tavo'
import { startService } from '../service/service'
import { atMost } from './kit/budget'
import { expecting } from './kit/expecting'

const turns = 25
const slowness = 4
const screensUp = 60
const budgets = { longer: 1.2, russian: 1.5, rows: 60, frames: 2 }

const service = await startService()
const controls = new Controls(service.address)
const browser = await chromium.launch({ executablePath: process.env.CHROMIUM ?? '/usr/bin/chromium' })
const context = await browser.newContext({
  baseURL: service.address,
  viewport: { width: 390, height: 844 },
  hasTouch: true,
  isMobile: true,
})
const page = await context.newPage()
const { id: from } = await controls.as('mira', 'GET', 'users/me')
/** Messages of the same length. */
const languages = [
  { name: 'English', text: 'Nobody has ever seen the sea so calm. ', times: [] as number[] },
  { name: 'Russian', text: 'Никто ещё не видел такой тихой воды. ', times: [] as number[] },
]
for (const { name: displayName, text } of languages) {
  const { id: to } = await controls.ask('POST', 'members', { displayName })
  await controls.ask('POST', 'messages', { from, to, count: 20, text: text.repeat(90).slice(0, 3000) })
}
await signIn(page, controls)
await page.goto('/chats')
await page.getByRole('button', { name: 'Sofia Marques' }).waitFor()
const devtools = await context.newCDPSession(page)
await devtools.send('Emulation.setCPUThrottlingRate', { rate: slowness })

const median = (numbers: number[]) => numbers.toSorted((a, b) => a - b)[Math.floor(numbers.length / 2)]!
const say = (what: string, found: string) => console.log(`${what.padEnd(20)}${found}`)

/** From the press until the newest message is on the screen, in milliseconds. */
const openChat = (page: Page, name: string) =>
  expecting(`the chat with ${name}`, page).evaluate(async name => {
    const row = [...document.querySelectorAll<HTMLElement>('li button')].find(each =>
      each.textContent.includes(name),
    )!
    const start = performance.now()
    row.click()
    do await new Promise(requestAnimationFrame)
    while (!document.querySelector('textarea') || !document.querySelector('li time + svg'))
    return performance.now() - start
  }, name)

async function closeChat(page: Page) {
  // By the keyboard: two taps as quick as these count as a double tap.
  await page.getByRole('button', { name: 'Back' }).last().press('Enter')
  await page.getByRole('textbox').waitFor({ state: 'detached' })
}

const chats = [
  { name: '50 messages', peer: 'Александра', times: [] as number[] },
  { name: '10,000 messages', peer: 'Sofia Marques', times: [] as number[] },
]
for (let turn = 0; turn < turns; turn++)
  for (const { peer, times } of chats) {
    times.push(await openChat(page, peer))
    await closeChat(page)
  }
const [short, long] = chats.map(({ times }) => median(times)) as [number, number]
for (const { name, times } of chats) say(name, `${median(times).toFixed(0)} ms`)
say('times as long', `${(long / short).toFixed(2)}   budget ${atMost(budgets.longer, long / short)}`)

/** In milliseconds. With other gaps between its letters, a text is laid out anew. */
const layOut = (page: Page) =>
  page.evaluate(() => {
    const list = [...document.querySelectorAll('ul')].at(-1)!
    const start = performance.now()
    for (const gap of ['1px', '2px', '3px', '']) {
      list.style.letterSpacing = gap
      list.getBoundingClientRect()
    }
    return performance.now() - start
  })
for (let turn = 0; turn < turns; turn++)
  for (const { name, times } of languages) {
    await openChat(page, name)
    times.push(await layOut(page))
    await closeChat(page)
  }
const [english, russian] = languages.map(({ times }) => median(times)) as [number, number]
for (const { name, times } of languages) say(`${name} texts`, `${median(times).toFixed(0)} ms`)
say(
  'times as long',
  `${(russian / english).toFixed(2)}   budget ${atMost(budgets.russian, russian / english)}`,
)

await openChat(page, 'Sofia Marques')
const mostRows = await expecting(`${screensUp} screens of messages`, page).evaluate(async screens => {
  const list = [...document.querySelectorAll('ul')].at(-1)!
  const scroller = list.parentElement!
  let most = 0
  for (let screen = 0; screen < screens; ) {
    const before = scroller.scrollTop
    scroller.scrollTop -= scroller.clientHeight
    await new Promise(requestAnimationFrame)
    if (scroller.scrollTop !== before) screen++
    most = Math.max(most, list.childElementCount)
  }
  return most
}, screensUp)
say('rows in the page', `${mostRows}   budget ${atMost(budgets.rows, mostRows)}, ${screensUp} screens up`)
await closeChat(page)

/** Frames from the tap on "Send" until the text stands in the conversation. */
await openChat(page, 'Александра')
const frames: number[] = []
for (let i = 0; i < turns; i++) {
  const text = `Quick ${i}`
  await page.getByRole('textbox').fill(text)
  // What is typed in the very first moment reaches the button with the next picture.
  await page.locator('button[aria-label="Send"]:enabled').waitFor()
  frames.push(
    await expecting(`the sent text "${text}"`, page).evaluate(async text => {
      document.querySelector<HTMLElement>('button[aria-label="Send"]:enabled')!.click()
      let frames = 0
      do {
        await new Promise(requestAnimationFrame)
        frames++
      } while (![...document.querySelectorAll('li p')].some(each => each.textContent === text))
      return frames
    }, text),
  )
}
say(
  'a text is there',
  `after ${median(frames)} frames, at most ${Math.max(...frames)}   budget ${atMost(budgets.frames, median(frames))}`,
)
await browser.close()
await service.close()
