// How a call in the small window follows a finger over a chat, with the processor slowed four times, beside a bare page
// that moves one element in the same way.
import { chromium, type Page } from '@playwright/test'
import { Controls, signIn } from '../journeys/tavo'
import { startService } from '../service/service'
import { atLeast } from './kit/budget'
import { watchFrames } from './kit/frames'

const rounds = 5
const slowness = 4

/**
 * `touch-action: none` keeps the browser from taking the finger for scrolling, which would end the
 * pointer events. The box follows with its middle under the finger: 74 is half its width and 130
 * about half its height.
 */
const barePage = `
  <style>
    body { margin: 0; overflow: hidden; touch-action: none; background: #234 }
    div { position: fixed; width: 148px; height: 263px; background: #d2aa6e; will-change: transform }
  </style>
  <div></div>
  <script>
    const box = document.querySelector('div')
    onpointermove = ({ clientX, clientY }) => {
      box.style.transform = 'translate(' + (clientX - 74) + 'px, ' + (clientY - 130) + 'px)'
    }
  </script>`

const service = await startService()
const controls = new Controls(service.address)
/**
 * The first switch provides `gpuBenchmarking`, which `drag` needs. The others give a made-up
 * microphone without a prompt and let two pages on one machine reach each other for the call.
 */
const browser = await chromium.launch({
  executablePath: process.env.CHROMIUM ?? 'chromium',
  args: [
    '--enable-gpu-benchmarking',
    '--use-fake-device-for-media-stream',
    '--use-fake-ui-for-media-stream',
    '--allow-loopback-in-peer-connection',
  ],
})

/**
 * Each member gets a context, so the two sign-ins don't share cookies or storage.
 */
async function phoneOf(username: string) {
  const context = await browser.newContext({
    viewport: { width: 390, height: 844 },
    deviceScaleFactor: 2,
    hasTouch: true,
    isMobile: true,
    baseURL: service.address,
    permissions: ['microphone'],
  })
  const page = await context.newPage()
  await signIn(page, controls, username)
  return page
}
const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).tap()

/** From the middle of the tile around the screen and back, for a second and a half. */
const drag = (page: Page) =>
  page.evaluate(
    () =>
      new Promise<void>(lifted => {
        // The finger goes three times to the right and back while it goes down and up once. At
        // step 15 of 90 it is at x = 286 and y = 320; at step 90 both sines are 0 and it is back
        // at 86, 220. Lifting it where it went down lets the next round find the tile in the same
        // place.
        const way = Array.from({ length: 90 }, (_, i) => ({
          name: 'pointerMove',
          x: 86 + 200 * Math.sin((Math.PI * 3 * (i + 1)) / 90) ** 2,
          y: 220 + 400 * Math.sin((Math.PI * (i + 1)) / 90) ** 2,
        }))
        const actions = [{ name: 'pointerDown', x: 86, y: 220 }, ...way, { name: 'pointerUp' }]
        window.chrome.gpuBenchmarking.pointerActionSequence([{ source: 'touch', actions }], lifted)
      }),
  )

const [mira, tom] = [await phoneOf('mira'), await phoneOf('tom.hale')]
const bare = await mira.context().newPage()
await bare.setContent(barePage)
// A page in the background draws no frames, so the one in use has to be in front. The rounds below
// do the same before each drag.
await mira.bringToFront()
await mira.goto('/chats')
await mira.getByRole('button', { name: 'Tom Hale' }).tap()
await press(mira, 'Voice call')
await press(tom, 'Accept')

const rates = { tile: [] as number[], bare: [] as number[] }
for (let round = 0; round < rounds; round++) {
  await bare.bringToFront()
  const theirs = await watchFrames(browser, bare, slowness, () => drag(bare))
  rates.bare.push(theirs.frames / theirs.seconds)
  await mira.bringToFront()
  await press(mira, 'Minimize')
  // Waits until the tile has arrived. Otherwise the finger could miss it, and frames of its own
  // animation would be counted.
  await mira.getByRole('region', { name: 'Tom Hale' }).evaluate(async tile => {
    await Promise.all(tile.getAnimations().map(each => each.finished))
  })
  const ours = await watchFrames(browser, mira, slowness, () => drag(mira))
  rates.tile.push(ours.frames / ours.seconds)
  // Makes the call large again, so that the next round finds "Minimize".
  await press(mira, 'Expand')
}
await browser.close()
await service.close()

const median = (list: number[]) => list.toSorted((a, b) => a - b)[list.length >> 1]!
/**
 * More frames are better here: 54 beside 60 gives a ratio of 0.90, just at the budget.
 */
const [ours, theirs] = [median(rates.tile), median(rates.bare)]
console.log(
  'Frames a second under a finger'.padEnd(36),
  'small window'.padEnd(16),
  'bare page'.padEnd(16),
  'ratio'.padEnd(8),
  'budget',
)
console.log(
  `the processor slowed ${slowness} times`.padEnd(36),
  ours.toFixed(0).padEnd(16),
  theirs.toFixed(0).padEnd(16),
  (ours / theirs).toFixed(2).padEnd(8),
  atLeast(0.9, ours / theirs),
)
