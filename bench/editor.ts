// A photo of 12 megapixels that was framed, coloured and written on: from "Done" to the composer, beside a worker that
// does nothing but decode the same file and encode it as large.
import { type Browser, chromium, type Page } from '@playwright/test'
import { Controls, signIn } from '../journeys/tavo'
import { startService } from '../service/service'
import { expecting } from './kit/expecting'

const rounds = 3
const phone = {
  viewport: { width: 390, height: 844 },
  deviceScaleFactor: 2.6,
  hasTouch: true,
  isMobile: true,
  // A tap on a sheet that still moves may miss it.
  reducedMotion: 'reduce',
} as const

/** Soft shapes under the grain of a sensor, as large as real ones. */
const takePhoto = async () => {
  const grain = new OffscreenCanvas(512, 512)
  const pixels = new ImageData(512, 512)
  for (let i = 0; i < pixels.data.length; i += 4) pixels.data.set([255, 255, 255, Math.random() * 60], i)
  grain.getContext('2d')!.putImageData(pixels, 0, 0)
  const canvas = new OffscreenCanvas(4000, 3000)
  const context = canvas.getContext('2d')!
  const light = context.createRadialGradient(2000, 1500, 50, 2000, 1500, 2500)
  light.addColorStop(0, '#fc8')
  light.addColorStop(1, '#246')
  for (const fill of [light, context.createPattern(grain, 'repeat')!]) {
    context.fillStyle = fill
    context.fillRect(0, 0, 4000, 3000)
  }
  window.photo = await canvas.convertToBlob({ type: 'image/jpeg', quality: 0.9 })
  // As text: a list of all bytes would take minutes on its way out of the page.
  return new Promise<string>(resolve => {
    const reader = new FileReader()
    reader.onload = () => resolve((reader.result as string).split(',')[1]!)
    reader.readAsDataURL(window.photo)
  })
}

declare global {
  interface Window {
    photo: Blob
  }
}

const plainWork = `
  onmessage = async ({ data }) => {
    const canvas = new OffscreenCanvas(1080, 1080)
    canvas.getContext('2d').drawImage(await createImageBitmap(data), 500, 0, 3000, 3000, 0, 0, 1080, 1080)
    postMessage(await canvas.convertToBlob({ type: 'image/webp', quality: 0.8 }))
  }`

const decodeAndEncode = (page: Page) =>
  page.evaluate(
    source =>
      new Promise<number>(resolve => {
        const worker = new Worker(URL.createObjectURL(new Blob([source])))
        const start = performance.now()
        worker.onmessage = () => resolve(performance.now() - start)
        worker.postMessage(window.photo)
      }),
    plainWork,
  )

/** Returns milliseconds. */
async function editAndFinish(browser: Browser) {
  const page = await (await browser.newContext(phone)).newPage()
  // tsx marks functions with this helper; the page has to know it too.
  await page.addInitScript('globalThis.__name = named => named')
  const tap = async (name: string) => {
    // The app would take two quick presses in one place for a double tap; not where something was typed in between.
    await page.evaluate(() => document.dispatchEvent(new Event('input')))
    await page.getByRole('button', { name, exact: true }).tap()
  }
  await signIn(page, new Controls(tavo.address))
  await page.goto(`${tavo.address}/posts/new`)
  await tap('Add photos or videos')
  const chooser = page.waitForEvent('filechooser')
  await tap('Gallery')
  await (await chooser).setFiles({ name: 'a.jpg', mimeType: 'image/jpeg', buffer: photo })
  await tap('Crop/ Rotate')
  await tap('1:1')
  await tap('Done')
  await tap('Filter')
  await tap('Aden')
  await tap('Done')
  await tap('Text')
  await page.getByLabel('Enter text').fill('Twelve megapixels')
  await tap('Done')
  await page.getByRole('button', { name: 'Paint' }).waitFor()
  const time = await expecting('the photo in the composer', page).evaluate(
    () =>
      new Promise<number>(resolve => {
        const start = performance.now()
        const look = () => {
          if (document.querySelector('img[alt=Photo]')) resolve(performance.now() - start)
          else requestAnimationFrame(look)
        }
        const buttons = [...document.querySelectorAll('button')]
        buttons.findLast(({ textContent }) => textContent === 'Done')!.click()
        look()
      }),
  )
  await page.context().close()
  return time
}

const tavo = await startService()
const browser = await chromium.launch({ executablePath: process.env.CHROMIUM ?? 'chromium' })
const plain = await browser.newPage()
const photo = Buffer.from(await plain.evaluate(takePhoto), 'base64')

const all = { tavo: [] as number[], plain: [] as number[] }
for (let round = 0; round < rounds; round++) {
  all.plain.push(await decodeAndEncode(plain))
  all.tavo.push(await editAndFinish(browser))
}
await browser.close()
await tavo.close()

const median = (list: number[]) => list.sort((a, b) => a - b)[rounds >> 1]!
const [ours, theirs] = [median(all.tavo), median(all.plain)]
console.log('From "Done" to the composer   Tavo      decode, encode   ratio')
console.log(
  `${''.padEnd(30)}${`${ours.toFixed(0)} ms`.padEnd(10)}${`${theirs.toFixed(0)} ms`.padEnd(17)}${(ours / theirs).toFixed(2)}`,
)
