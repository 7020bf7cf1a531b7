import { decode } from 'blurhash'

/** In pixels. That is enough: the browser smooths the image as it enlarges it to the size of the picture. */
const side = 8
const headerBytes = 54

/** A handful of colours in place of a picture, as an address that is drawn at once: no canvas, no second frame. */
export function blurhashImage(hash: string): string | undefined {
  let pixels: Uint8ClampedArray
  try {
    pixels = decode(hash, side, side)
  } catch {
    return undefined
  }
  // A bitmap is the one format that needs no packing: a header, then the rows from the last to the first.
  const size = headerBytes + side * side * 3
  const view = new DataView(new ArrayBuffer(size))
  view.setUint16(0, 0x424d)
  view.setUint32(2, size, true)
  view.setUint32(10, headerBytes, true)
  view.setUint32(14, 40, true)
  view.setInt32(18, side, true)
  view.setInt32(22, side, true)
  view.setUint16(26, 1, true)
  view.setUint16(28, 24, true)
  for (let y = 0; y < side; y++)
    for (let x = 0; x < side; x++) {
      const from = 4 * (y * side + x)
      const to = headerBytes + 3 * ((side - 1 - y) * side + x)
      for (let colour = 0; colour < 3; colour++) view.setUint8(to + colour, pixels[from + 2 - colour]!)
    }
  return `data:image/bmp;base64,${btoa(String.fromCharCode(...new Uint8Array(view.buffer)))}`
}
