import { readFile } from 'node:fs/promises'
import { expect } from '@playwright/test'
import type { EnginePage } from '../engine_page'
import { pickFile, pickPhoto } from '../pick_photo'
import type { Visit } from '../visit'

/** A photo that was cropped, coloured and written on is the first post of the feed. */
export async function publishPhoto(visit: Visit) {
  const { hand } = visit
  await hand.tap('Home', { kind: 'nav button' })
  await hand.tap('Create', { exact: true })
  await hand.tap('Post', { exact: true })
  await pickPhoto(visit, async () => {
    await hand.tap('Add photos or videos')
    await hand.tap('Gallery', { exact: true })
  })
  await hand.tap('Crop/ Rotate', { exact: true })
  await hand.tap('1:1', { exact: true })
  await hand.tap('Done', { exact: true })
  await hand.tap('Filter', { exact: true })
  await hand.tap('Inkwell', { exact: true })
  await hand.tap('Done', { exact: true })
  await hand.tap('Text', { exact: true })
  await hand.type('Enter text', 'Привет')
  await hand.tap('Done', { exact: true })
  await hand.tap('Done', { exact: true })
  await hand.until(() => document.querySelector<HTMLImageElement>('img[alt=Photo]')?.complete)
  const edited = await visit.page.run(readEdited)
  expect(edited).toEqual({ sides: 1, corner: 'grey', besideTheWords: 'white' })

  await hand.type('Write a caption…', 'From this phone, too')
  await hand.until(() => document.querySelector('[aria-label=Share]:enabled'))
  await hand.tap('Share', { exact: true })
  await hand.find('From this phone, too', { kind: 'article p' })
}

const pageDown = '\uE00F'

/** A video that was tried in grey, and made a second shorter, is the first post of the feed. */
export async function publishVideo(visit: Visit) {
  const { hand, page } = visit
  await hand.tap('Home', { kind: 'nav button' })
  await hand.tap('Create', { exact: true })
  await hand.tap('Post', { exact: true })
  const bytes = [...(await readFile('service/content/clips/campfire.mp4'))]
  await pickFile(visit, { name: 'IMG_0002.mp4', type: 'video/mp4', bytes }, async () => {
    await hand.tap('Add photos or videos')
    await hand.tap('Gallery', { exact: true })
  })
  await hand.tap('Filter', { exact: true })
  await expect.poll(() => colourfulness(page)).toBeGreaterThan(50)
  await hand.tap('Inkwell', { exact: true })
  await expect.poll(() => colourfulness(page)).toBeLessThan(5)
  await page.back()
  await hand.tap('Trim video', { exact: true })
  await page.type(await hand.find('End', { kind: '[role=slider]', exact: true }), pageDown)
  await hand.tap('Done', { exact: true })
  await hand.see('0:00 / 0:04')
  await hand.tap('Done', { exact: true })

  await hand.type('Write a caption…', 'Moving pictures')
  await hand.until(() => document.querySelector('[aria-label=Share]:enabled'))
  await hand.tap('Share', { exact: true })
  await hand.find('Moving pictures', { kind: 'article p' })
}

/** How colourful the screen is a little below its middle. */
const colourfulness = async (page: EnginePage) =>
  page.run(
    async screenshot => {
      const bytes = Uint8Array.from(atob(screenshot), letter => letter.charCodeAt(0))
      const picture = await createImageBitmap(new Blob([bytes], { type: 'image/png' }))
      const context = new OffscreenCanvas(1, 1).getContext('2d')!
      context.drawImage(picture, -0.5 * picture.width, -0.6 * picture.height)
      const [red, green, blue] = context.getImageData(0, 0, 1, 1).data as unknown as [number, number, number]
      return Math.max(red, green, blue) - Math.min(red, green, blue)
    },
    (await page.screenshot()).toString('base64'),
  )

async function readEdited() {
  const photo = await createImageBitmap(document.querySelector<HTMLImageElement>('img[alt=Photo]')!)
  const context = new OffscreenCanvas(100, 100).getContext('2d')!
  context.drawImage(photo, 0, 0, 100, 100)
  const colourAt = (x: number, y: number) => {
    const [red, green, blue] = context.getImageData(x, y, 1, 1).data as unknown as [number, number, number]
    if (Math.min(red, green, blue) > 250) return 'white'
    return Math.max(red, green, blue) - Math.min(red, green, blue) < 8 ? 'grey' : 'coloured'
  }
  return {
    sides: photo.width / photo.height,
    corner: colourAt(80, 20),
    besideTheWords: colourAt(50, 45),
  }
}
