import type { Locator } from '@playwright/test'

/** In fractions of the picture's sides. */
export type Place = readonly [x: number, y: number]

/** The colours at these places of what is on the screen. */
export async function coloursAt(picture: Locator, places: readonly Place[]) {
  const screenshot = (await picture.screenshot()).toString('base64')
  return picture.page().evaluate(
    async ([image, places]) => {
      const bytes = Uint8Array.from(atob(image), letter => letter.charCodeAt(0))
      const bitmap = await createImageBitmap(new Blob([bytes]))
      const context = new OffscreenCanvas(bitmap.width, bitmap.height).getContext('2d')!
      context.drawImage(bitmap, 0, 0)
      return places.map(([x, y]) => {
        const [red, green, blue] = context.getImageData(x * bitmap.width, y * bitmap.height, 1, 1).data
        return { red: red!, green: green!, blue: blue! }
      })
    },
    [screenshot, places] as const,
  )
}
