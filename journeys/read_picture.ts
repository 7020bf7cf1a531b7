import type { Page } from '@playwright/test'
import decodeQR from 'qr/decode.js'

/** What a camera would read in the picture. */
export async function readPicture(page: Page, file: Buffer) {
  const pixels = await page.evaluate(async data => {
    const picture = await createImageBitmap(await (await fetch(`data:image/png;base64,${data}`)).blob())
    const { width, height } = picture
    const pen = new OffscreenCanvas(width, height).getContext('2d')!
    pen.drawImage(picture, 0, 0)
    const all = pen.getImageData(0, 0, width, height).data
    return {
      width,
      height,
      dark: Array.from({ length: width * height }, (_, i) => (all[i * 4]! < 128 ? 1 : 0)),
    }
  }, file.toString('base64'))
  const data = Uint8Array.from(pixels.dark.flatMap(dark => (dark ? [0, 0, 0, 255] : [255, 255, 255, 255])))
  return decodeQR({ width: pixels.width, height: pixels.height, data })
}
