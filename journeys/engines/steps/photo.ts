import { expect } from '@playwright/test'
import { pickPhoto } from '../pick_photo'
import type { Visit } from '../visit'

/** A photo that was taken sideways arrives upright, as WebP. */
export async function changePhoto({ hand, page }: Visit) {
  await hand.tap('Profile', { kind: 'nav button' })
  await hand.find('Zoom photo')
  const old = await page.run(shownPhoto)
  await pickPhoto({ hand, page }, async () => {
    await hand.tap('Change photo', { exact: true })
    await hand.tap('Choose from gallery', { exact: true })
  })
  await hand.tap('Done', { exact: true })
  await hand.until(
    before => document.querySelector<HTMLImageElement>('[aria-label="Zoom photo"] img')?.src !== before,
    old,
  )
  // The photo can be changed again once it has arrived.
  await hand.find('Change photo', { exact: true })
  await page.run(() => {
    document.title = 'old'
    location.reload()
  })
  await hand.until(
    () =>
      document.title !== 'old' &&
      document.querySelector<HTMLImageElement>('[aria-label="Zoom photo"] img')?.naturalWidth,
  )

  const photo = await page.run(async () => {
    const { src } = document.querySelector<HTMLImageElement>('[aria-label="Zoom photo"] img')!
    const content = await (await fetch(src)).blob()
    const bitmap = await createImageBitmap(content)
    const context = new OffscreenCanvas(100, 100).getContext('2d')!
    context.drawImage(bitmap, 0, 0, 100, 100)
    const [red, green] = [0, 1].map(
      colour => (x: number, y: number) => context.getImageData(x, y, 1, 1).data[colour]!,
    )
    return {
      type: content.type,
      redToTheRight: red!(90, 50) - red!(10, 50),
      greenToTheBottom: green!(50, 90) - green!(50, 10),
    }
  })
  expect(photo.type).toBe('image/webp')
  expect(photo.redToTheRight).toBeGreaterThan(100)
  expect(photo.greenToTheBottom).toBeGreaterThan(100)
  await hand.tap('Home', { kind: 'nav button' })
}

const shownPhoto = () => document.querySelector<HTMLImageElement>('[aria-label="Zoom photo"] img')?.src
