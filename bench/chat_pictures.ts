// A conversation full of photos beside one of texts, with the processor slowed four times: both are moved upwards in
// turn, a little in each frame.
import { chromium } from '@playwright/test'
import { Controls, signIn } from '../journeys/tavo'
import { startService } from '../service/service'
import { atLeast } from './kit/budget'

const turns = 15
const framesOfTurn = 60
const slowness = 4
const budget = 0.9

const service = await startService()
const controls = new Controls(service.address)
const browser = await chromium.launch({ executablePath: process.env.CHROMIUM ?? '/usr/bin/chromium' })

/** A phone with this conversation open. */
async function open(name: string, content: object) {
  const reader = `reader.of.${name}`
  const from = await controls.ask('POST', 'members', { username: name })
  const to = await controls.ask('POST', 'members', { username: reader })
  await controls.ask('POST', 'messages', { from: from.id, to: to.id, count: 1000, ...content })
  const context = await browser.newContext({
    baseURL: service.address,
    viewport: { width: 390, height: 844 },
    deviceScaleFactor: 2,
    hasTouch: true,
    isMobile: true,
  })
  const page = await context.newPage()
  await signIn(page, controls, reader)
  await page.goto('/chats')
  await page.getByRole('listitem').getByRole('button').first().tap()
  await page.getByRole('textbox').waitFor()
  const devtools = await context.newCDPSession(page)
  await devtools.send('Emulation.setCPUThrottlingRate', { rate: slowness })
  /** Frames a second. */
  const ride = () =>
    page.evaluate(async frames => {
      // The last list in the page is taken for the conversation, and its parent is what scrolls.
      const scroller = [...document.querySelectorAll('ul')].at(-1)!.parentElement!
      const start = performance.now()
      for (let frame = 0; frame < frames; frame++) {
        // A ride covers 60 times 30, or 1800 pixels. Nothing scrolls back, so each ride goes on
        // from where the last one ended, into older messages.
        scroller.scrollTop -= 30
        await new Promise(requestAnimationFrame)
      }
      // Sixty frames in 1000 ms make 60 a second, in 2000 ms 30.
      return (1000 * frames) / (performance.now() - start)
    }, framesOfTurn)
  return { name, page, ride, rates: [] as number[] }
}

/**
 * The order matters: the ratio at the end divides the second by the first.
 */
const talks = [
  await open('texts', { text: 'Shall we go there again in spring?' }),
  await open('photos', { photo: true }),
]
for (let turn = 0; turn < turns; turn++)
  for (const { page, ride, rates } of talks) {
    // A hidden page gets hardly any animation frames, which would spoil its rate.
    await page.bringToFront()
    rates.push(await ride())
  }

const medians = talks.map(({ name, rates }) => {
  const median = rates.toSorted((a, b) => a - b)[turns >> 1]!
  console.log(`${name.padEnd(10)}${median.toFixed(1)} frames a second`)
  return median
})
const ratio = medians[1]! / medians[0]!
console.log(`photos / texts: ${ratio.toFixed(2)}   budget ${atLeast(budget, ratio)}`)
await browser.close()
await service.close()
