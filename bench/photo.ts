// A new profile photo of 48 megapixels: from the picker to the first byte that leaves, without the time in which the
// member frames the face, beside a page that does nothing but decode the same file and encode the avatar.
import { readFileSync } from 'node:fs'
import { mkdtemp, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { type Browser, chromium, type FileChooser, type Page } from '@playwright/test'
import { Controls, signIn } from '../journeys/tavo'
import { startService } from '../service/service'

const rounds = 5
const phone = {
  viewport: { width: 390, height: 844 },
  deviceScaleFactor: 2.6,
  hasTouch: true,
  isMobile: true,
}

/** Soft shapes under the grain of a sensor, as large as real ones. */
async function takePhoto(page: Page): Promise<Buffer> {
  const content = await page.evaluate(async () => {
    const grain = new OffscreenCanvas(512, 512)
    const pixels = new ImageData(512, 512)
    for (let i = 0; i < pixels.data.length; i += 4) pixels.data.set([255, 255, 255, Math.random() * 60], i)
    grain.getContext('2d')!.putImageData(pixels, 0, 0)
    const canvas = new OffscreenCanvas(8000, 6000)
    const context = canvas.getContext('2d')!
    const light = context.createRadialGradient(4000, 3000, 100, 4000, 3000, 5000)
    light.addColorStop(0, '#fc8')
    light.addColorStop(1, '#246')
    for (const fill of [light, context.createPattern(grain, 'repeat')!]) {
      context.fillStyle = fill
      context.fillRect(0, 0, 8000, 6000)
    }
    const blob = await canvas.convertToBlob({ type: 'image/jpeg', quality: 0.85 })
    return new Promise<string>(resolve => {
      const reader = new FileReader()
      reader.onload = () => resolve((reader.result as string).split(',')[1]!)
      reader.readAsDataURL(blob)
    })
  })
  return Buffer.from(content, 'base64')
}

interface Figures {
  /** Milliseconds from the picker to the first byte that leaves, or to the file that could leave. */
  time: number
  /** The longest time without a frame, in milliseconds. */
  pause: number
  /** What the page's memory has grown by at its peak, in MB. */
  memory: number
}

/** The most memory that one of the browser's pages has ever had, in MB. */
async function peakMemory(browser: Browser) {
  const devtools = await browser.newBrowserCDPSession()
  const { processInfo } = await devtools.send('SystemInfo.getProcessInfo')
  const pages = processInfo.filter(({ type }) => type === 'renderer')
  const peaks = pages.map(({ id }) => /VmHWM:\s+(\d+)/.exec(readFileSync(`/proc/${id}/status`, 'utf8'))![1])
  return Math.max(...peaks.map(Number)) / 1024
}

/** In a browser of its own: memory that was taken once is not given back. */
async function measure(prepare: (page: Page) => Promise<FileChooser>): Promise<Figures> {
  const browser = await chromium.launch({ executablePath: process.env.CHROMIUM ?? 'chromium' })
  const page = await (await browser.newContext({ ...phone, baseURL: tavo.address })).newPage()
  // tsx marks functions with this helper; the page has to know it too.
  await page.addInitScript('globalThis.__name = named => named')
  await page.addInitScript(() => {
    let [picked, last, pause] = [0, 0, 0]
    const frame = () => {
      pause = Math.max(pause, performance.now() - last)
      last = performance.now()
      requestAnimationFrame(frame)
    }
    const begin = () => {
      picked = last = performance.now()
      requestAnimationFrame(frame)
    }
    addEventListener('change', begin, { capture: true })
    window.finish = () => {
      window.figures ??= { time: performance.now() - picked, pause }
    }
  })
  const chooser = await prepare(page)
  const before = await peakMemory(browser)
  await chooser.setFiles(file)
  const figures = await page.waitForFunction(() => window.figures)
  const memory = (await peakMemory(browser)) - before
  const result = { ...(await figures.jsonValue())!, memory }
  await browser.close()
  return result
}

async function choose(page: Page, button: string) {
  // A tap on a sheet that still moves may miss it.
  await page.waitForFunction(() =>
    document
      .getAnimations()
      .every(
        ({ timeline, effect }) =>
          !(timeline instanceof DocumentTimeline) || effect?.getComputedTiming().endTime === Infinity,
      ),
  )
  const chooser = page.waitForEvent('filechooser')
  await page.getByRole('button', { name: button }).tap()
  return chooser
}

/** Signs in and picks the photo. "Done" is tapped as soon as it can be. */
async function openTavo(page: Page) {
  await page.addInitScript(() => {
    const { send } = XMLHttpRequest.prototype
    XMLHttpRequest.prototype.send = function (body?: XMLHttpRequestBodyInit | null) {
      if (body instanceof Blob) window.finish()
      send.call(this, body)
    }
    new MutationObserver(() => {
      const done = [...document.querySelectorAll('button')].find(({ textContent }) => textContent === 'Done')
      if (done && !done.disabled) done.click()
    }).observe(document, { subtree: true, childList: true, attributes: true })
  })
  await signIn(page, new Controls(tavo.address))
  await page.getByRole('button', { name: 'Profile', exact: true }).tap()
  await page.getByRole('button', { name: 'Change photo' }).tap()
  return choose(page, 'Choose from gallery')
}

const plainWork = `
  onmessage = async ({ data }) => {
    const canvas = new OffscreenCanvas(512, 512)
    canvas.getContext('2d').drawImage(await createImageBitmap(data), 1000, 0, 6000, 6000, 0, 0, 512, 512)
    postMessage(await canvas.convertToBlob({ type: 'image/webp', quality: 0.85 }))
  }`

/** Decodes and encodes, and nothing else. */
async function openPlain(page: Page) {
  const body = '<button onclick="input.click()">Pick</button><input id="input" type="file" hidden>'
  await page.route('**/plain', request => request.fulfill({ contentType: 'text/html', body }))
  await page.goto('/plain')
  await page.evaluate(source => {
    const worker = new Worker(URL.createObjectURL(new Blob([source])))
    worker.onmessage = () => window.finish()
    const input = document.querySelector('input')!
    input.onchange = () => worker.postMessage(input.files![0])
  }, plainWork)
  return choose(page, 'Pick')
}

declare global {
  interface Window {
    figures?: Omit<Figures, 'memory'>
    finish: () => void
  }
}

const tavo = await startService()
const camera = await chromium.launch({ executablePath: process.env.CHROMIUM ?? 'chromium' })
const folder = await mkdtemp(join(tmpdir(), 'photo-'))
const file = join(folder, 'IMG_0048.jpg')
await writeFile(file, await takePhoto(await camera.newPage()))
await camera.close()

const all = { tavo: [] as Figures[], plain: [] as Figures[] }
for (let round = 0; round < rounds; round++) {
  all.plain.push(await measure(openPlain))
  all.tavo.push(await measure(openTavo))
}
await Promise.all([tavo.close(), rm(folder, { recursive: true })])

console.log('A photo of 48 megapixels   Tavo       decode, encode   ratio')
for (const [title, key, unit] of [
  ['until the first byte', 'time', 'ms'],
  ['longest pause', 'pause', 'ms'],
  ['memory', 'memory', 'MB'],
] as const) {
  const median = (list: Figures[]) => list.map(each => each[key]).sort((a, b) => a - b)[rounds >> 1]!
  const [ours, theirs] = [median(all.tavo), median(all.plain)]
  const show = (value: number) => `${value.toFixed(0)} ${unit}`
  console.log(
    `${title.padEnd(27)}${show(ours).padEnd(11)}${show(theirs).padEnd(17)}${(ours / theirs).toFixed(2)}`,
  )
}
