// What lies behind a profile must not hide its words: the contrast of each text on every background.
import { chromium, devices, type Page } from '@playwright/test'
import { Controls, signIn } from '../journeys/tavo'
import { startService } from '../service/service'
import { liveBackgrounds, profileBackgrounds } from '../src/features/people/domain/profile_background'
import { atLeast } from './kit/budget'

const budget = 4.5

const service = await startService()
const controls = new Controls(service.address)
const browser = await chromium.launch({
  executablePath: process.env.CHROMIUM ?? '/usr/bin/chromium',
})
const { id } = await controls.ask('POST', 'members', { username: 'anna' })
await controls.ask('PATCH', `members/${id}`, {
  hasTavoPlus: true,
  displayName: 'Анна Константинова',
  bio: 'Снимаю город на рассвете, вечером пеку хлеб.\nКофе без сахара.',
  cityId: 1,
})

/**
 * Puts an underscore before each capital, then raises the whole: 'deepBlue' becomes 'deep_Blue'
 * and then 'DEEP_BLUE'. A name that began with a capital would get a leading underscore.
 */
const wireName = (name: string) => name.replace(/[A-Z]/g, '_$&').toUpperCase()
/**
 * Both fields go out on each call, one of them null, so that a choice of one kind clears an
 * earlier one of the other. For 'standard' both are null.
 */
const choose = (name: string) => {
  const isLive = (liveBackgrounds as readonly string[]).includes(name)
  return controls.ask('PATCH', `members/${id}`, {
    profileBackground: isLive || name === 'standard' ? null : wireName(name),
    profileLiveBackground: isLive ? wireName(name) : null,
  })
}

async function openApp(reducedMotion: 'reduce' | 'no-preference'): Promise<Page> {
  const context = await browser.newContext({
    ...devices['Pixel 7'],
    viewport: { width: 390, height: 844 },
    deviceScaleFactor: 2,
    reducedMotion,
    baseURL: service.address,
  })
  const page = await context.newPage()
  // tsx marks functions with this helper; the page has to know it too.
  await page.addInitScript('globalThis.__name = made => made')
  await signIn(page, controls, 'anna')
  return page
}

/** The least contrast between a text and anything that lies below it. */
async function leastContrast(page: Page): Promise<number> {
  const texts = await page.evaluate(() => {
    const header = document.querySelector('h2')!.closest('section')!
    const bar = document.querySelector('h1')!
    // Keeps elements with a text node of their own (type 3), so a wrapper around other elements is
    // not measured for the words inside them.
    const found = [bar, ...header.querySelectorAll('h2, p, b, span')]
      .filter(each => each.childNodes.length && [...each.childNodes].some(node => node.nodeType === 3))
      .filter(
        each =>
          !each.closest('[data-initials], [data-ring]') && getComputedStyle(each).backgroundImage === 'none',
      )
    // The range encloses the words and not the element, whose box may run on to the edge of the
    // page where nothing is written.
    return found.map(each => {
      const range = document.createRange()
      range.selectNodeContents(each)
      const { x, y, width, height } = range.getBoundingClientRect()
      return {
        x,
        y,
        width,
        height,
        colour: getComputedStyle(each)
          .color.match(/[\d.]+/g)!
          .slice(0, 3)
          .map(Number),
      }
    })
  })
  // Colours and places are already read by now; with this style in force each colour would come
  // back transparent. What stays in the picture is the ground below the words.
  const hidden = await page.addStyleTag({
    content: '* { color: transparent !important } svg, button { visibility: hidden !important }',
  })
  // At this scale one pixel of the picture is one CSS pixel, although the device has two, so the
  // rectangles measured above fit the picture unchanged.
  const picture = (await page.screenshot({ scale: 'css' })).toString('base64')
  // The same page is measured again for each second of a film, without a reload, and must have its
  // real colours back by then.
  await hidden.evaluate(each => (each as Element).remove())
  return page.evaluate(
    async ([data, texts]) => {
      // Undoes the gamma of sRGB for a channel from 0 to 255: 0 gives 0, 255 gives 1, and 118
      // gives about 0.18.
      const linear = (part: number) => {
        const c = part / 255
        return c <= 0.04045 ? c / 12.92 : ((c + 0.055) / 1.055) ** 2.4
      }
      const light = (r: number, g: number, b: number) =>
        0.2126 * linear(r) + 0.7152 * linear(g) + 0.0722 * linear(b)
      const image = Object.assign(new Image(), { src: `data:image/png;base64,${data}` })
      await image.decode()
      const pen = new OffscreenCanvas(image.width, image.height).getContext('2d')!
      pen.drawImage(image, 0, 0)
      const contrasts = texts.map(({ x, y, width, height, colour }) => {
        // A width or height of zero makes getImageData throw, hence at least one pixel.
        const { data } = pen.getImageData(x, y, Math.max(1, width), Math.max(1, height))
        const lights = Array.from({ length: data.length / 4 }, (_, i) =>
          light(data[i * 4]!, data[i * 4 + 1]!, data[i * 4 + 2]!),
        )
        // The brightest pixel under the words decides, which is the worst case for a text lighter
        // than its ground. White over a brightest grey of 118 gives 1.05 / 0.231, about 4.54.
        return (light(colour[0]!, colour[1]!, colour[2]!) + 0.05) / (Math.max(...lights) + 0.05)
      })
      return Math.min(...contrasts)
    },
    [picture, texts] as const,
  )
}

/**
 * The choice is stored before the page loads, so that the load brings it along.
 */
async function showBackground(page: Page, name: string) {
  await choose(name)
  await page.goto('/me')
  // Until the profile is there, its page has the standard one.
  await page.locator('h2').first().waitFor()
  await page.locator(`[data-background="${name}"]`).first().waitFor()
  // Some backgrounds may have no picture. As count() does not wait, it is asked only once the
  // background itself is there.
  const picture = page.locator(`[data-background="${name}"] img`)
  if (await picture.count())
    await page.locator(`[data-background="${name}"] img[data-shown]`).first().waitFor()
  // A picture caught halfway through a fade would give a contrast that nobody sees for long.
  await page.waitForFunction(() => document.getAnimations().every(each => each.playState !== 'running'))
}

/** The light of a film wanders: of its eight seconds, the worst one counts. */
async function leastWhileMoving(page: Page, name: string): Promise<number> {
  await choose(name)
  await page.goto('/me')
  const film = page.locator('video[data-shown]')
  await film.waitFor()
  const contrasts: number[] = []
  for (let second = 0; second < 8; second++) {
    // Stops the film in the middle of each second, from 0.5 to 7.5, so that it cannot move on
    // between the reading of the texts and the screenshot.
    await film.evaluate(async (video: HTMLVideoElement, second) => {
      video.pause()
      await new Promise(done => {
        // The handler stands before the jump, or its event could be missed.
        video.onseeked = done
        video.currentTime = second + 0.5
      })
      await Promise.all(video.getAnimations().map(each => each.finished))
    }, second)
    contrasts.push(await leastContrast(page))
  }
  return Math.min(...contrasts)
}

const report = (name: string, contrast: number) =>
  console.log(`${name.padEnd(28)}${contrast.toFixed(1).padEnd(8)}${atLeast(budget, contrast)}`)

const still = await openApp('reduce')
console.log('The least contrast of a text on each background')
for (const name of profileBackgrounds) {
  await showBackground(still, name)
  if (process.env.PICTURES) await still.screenshot({ path: `${process.env.PICTURES}/${name}.png` })
  report(name, await leastContrast(still))
}
const moving = await openApp('no-preference')
for (const name of liveBackgrounds) report(`${name}, moving`, await leastWhileMoving(moving, name))

await browser.close()
await service.close()
