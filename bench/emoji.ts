// From the tap to the first frame with emoji, with the processor slowed four times, beside a bare page that shows as
// many of them. Each round starts anew, so that every opening is the first one.
import { chromium, type Page } from '@playwright/test'
import { servePage } from '../journeys/pages/serve'
import { atMost } from './kit/budget'
import { expecting } from './kit/expecting'

const rounds = 9
const slowness = 4
/** How many times as long as the bare page Tavo may take. */
const budget = 1.2

const barePage = `
  <meta name="viewport" content="width=device-width, initial-scale=1">
  <style>
    section { position: fixed; inset: auto 0 0; height: 464px; font-size: 36px; background: #1c1b19 }
    section button { width: 48px; height: 49px; padding: 0; border: 0; background: none; font: inherit }
  </style>
  <button>Emoji</button>
  <script>
    document.querySelector('button').onclick = () => {
      const faces = Array.from({ length: 63 }, (_, i) => '<button>' + String.fromCodePoint(0x1f600 + i) + '</button>')
      document.body.insertAdjacentHTML('beforeend', '<section>' + faces.join('') + '</section>')
    }
  </script>`

/** Milliseconds from the tap to the frame in which the emoji are there. */
async function open(page: Page): Promise<number> {
  const box = await page.getByRole('button', { name: 'Emoji' }).boundingBox()
  const [x, y] = [box!.x + box!.width / 2, box!.y + box!.height / 2]
  await page.evaluate(() => {
    window.opened = new Promise(done => {
      let tap = 0
      addEventListener(
        'click',
        event => {
          tap = event.timeStamp
        },
        { once: true, capture: true },
      )
      const seen = new MutationObserver(() => {
        if (!document.body.textContent!.includes('😃')) return
        seen.disconnect()
        // The message is the first thing that the page does after the frame with the emoji.
        const { port1, port2 } = new MessageChannel()
        port1.onmessage = () => done(performance.now() - tap)
        requestAnimationFrame(() => port2.postMessage(undefined))
      })
      seen.observe(document.body, { childList: true, subtree: true })
    })
  })
  // A locator's tap would look at the page between the finger and the button.
  await page.touchscreen.tap(x, y)
  return expecting('the first emoji', page).evaluate(() => window.opened)
}

declare global {
  interface Window {
    opened: Promise<number>
  }
}

const server = await servePage('emoji', { folder: 'bench/pages' })
const browser = await chromium.launch({ executablePath: process.env.CHROMIUM ?? '/usr/bin/chromium' })
const times = { Tavo: [] as number[], 'bare page': [] as number[] }

async function openPage(prepare?: (page: Page) => Promise<unknown>) {
  const context = await browser.newContext({
    viewport: { width: 390, height: 844 },
    deviceScaleFactor: 2,
    hasTouch: true,
    isMobile: true,
  })
  const page = await context.newPage()
  await prepare?.(page)
  await page.goto(server.url)
  await page.getByRole('button', { name: 'Emoji' }).waitFor()
  return page
}

for (let round = 0; round < rounds; round++) {
  const bare = await openPage(page =>
    page.route('**/', request => request.fulfill({ contentType: 'text/html', body: barePage })),
  )
  const tavo = await openPage()
  // Somebody who writes has used the app for a while, and has seen other sheets.
  await tavo.getByRole('button', { name: 'Menu' }).tap()
  await tavo.getByRole('button', { name: 'One' }).tap()
  // Both pages rest as long: one that has only just come takes longer.
  await expecting('the files that are read ahead', tavo).evaluate(() => window.filesRead)
  for (const [page, list] of [
    [bare, times['bare page']],
    [tavo, times.Tavo],
  ] as const) {
    await page.bringToFront()
    const devtools = await page.context().newCDPSession(page)
    await devtools.send('Emulation.setCPUThrottlingRate', { rate: slowness })
    list.push(await open(page))
    await page.context().close()
  }
}
await browser.close()
await server.stop()

const median = (list: number[]) => list.toSorted((a, b) => a - b)[rounds >> 1]!
console.log(`The emoji picker's first opening, the processor slowed ${slowness} times`)
for (const [name, list] of Object.entries(times))
  console.log(`${name.padEnd(12)}${median(list).toFixed(0)} ms`)
const ratio = median(times.Tavo) / median(times['bare page'])
console.log(`${'ratio'.padEnd(12)}${ratio.toFixed(2)}   budget ${atMost(budget, ratio)}`)
