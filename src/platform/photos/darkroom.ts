/// <reference lib="webworker" />
import { encode } from 'blurhash'
import type { DarkroomAnswer, DevelopedPhoto, PhotoOrder } from './photos'

type Picture = ImageBitmap | VideoFrame | OffscreenCanvas

/** 38 MB of memory, and more than any print needs. */
const mostPixels = { width: 4096, height: 2304 }
const longestSide = 4096
/** Of the little picture whose colours stand in for a photo. */
const colourSide = 32

addEventListener('message', async ({ data: job }: MessageEvent<Blob | PhotoOrder>) => {
  try {
    const done = job instanceof Blob ? await open(job) : await develop(job)
    answer({ done }, done instanceof ImageBitmap ? [done] : [])
  } catch (error) {
    answer({ problem: error instanceof Error ? error.name : 'Error' })
  }
})

const answer = (message: DarkroomAnswer, transfer: Transferable[] = []) => postMessage(message, { transfer })

async function open(photo: Blob): Promise<ImageBitmap> {
  const picture = await read(photo)
  const [width, height] = sizeOf(picture)
  const scale = Math.min(1, Math.sqrt((mostPixels.width * mostPixels.height) / (width * height)))
  return scale === 1 && picture instanceof ImageBitmap
    ? picture
    : draw(picture, width * scale, height * scale).transferToImageBitmap()
}

async function develop({ photo, region, size, thumbnail }: PhotoOrder): Promise<DevelopedPhoto> {
  const original = photo instanceof Blob ? await read(photo) : photo
  const [width, height] = sizeOf(original)
  const { left, top, ...piece } = region ?? { left: 0, top: 0, width: 1, height: 1 }
  const main = shrink(original, size.shortSide, [
    left * width,
    top * height,
    piece.width * width,
    piece.height * height,
  ])
  original.close()
  const file = await print(main, size.quality)
  const sha256 = await digest(file.content)
  if (!thumbnail) return { file, sha256 }
  const small = shrink(main, thumbnail.shortSide)
  return { file, sha256, thumbnail: await print(small, thumbnail.quality), blurhash: coloursOf(small) }
}

/** Upright, whichever way the phone was held. */
async function read(photo: Blob): Promise<ImageBitmap | VideoFrame> {
  // Only this decoder makes a JPEG smaller while it reads: 48 megapixels would fill 190 MB. Where frames know
  // no rotation yet, they lie on their side.
  if (photo.type === 'image/jpeg' && 'rotation' in (globalThis.VideoFrame?.prototype ?? {})) {
    const { width: desiredWidth, height: desiredHeight } = mostPixels
    const decoder = new ImageDecoder({ type: photo.type, data: photo.stream(), desiredWidth, desiredHeight })
    try {
      return (await decoder.decode()).image
    } catch {
      // It may be another kind of picture under a wrong name.
    } finally {
      decoder.close()
    }
  }
  return createImageBitmap(photo)
}

const sizeOf = (picture: Picture): [width: number, height: number] =>
  picture instanceof VideoFrame
    ? [picture.displayWidth, picture.displayHeight]
    : [picture.width, picture.height]

type Piece = [left: number, top: number, width: number, height: number]

function shrink(picture: Picture, shortSide: number, piece: Piece = [0, 0, ...sizeOf(picture)]) {
  const [, , width, height] = piece
  const scale = Math.min(1, shortSide / Math.min(width, height), longestSide / Math.max(width, height))
  return draw(picture, width * scale, height * scale, piece)
}

function draw(picture: Picture, width: number, height: number, piece: Piece = [0, 0, ...sizeOf(picture)]) {
  const canvas = new OffscreenCanvas(Math.max(1, Math.round(width)), Math.max(1, Math.round(height)))
  const context = canvas.getContext('2d')!
  context.imageSmoothingQuality = 'high'
  context.drawImage(picture, ...piece, 0, 0, canvas.width, canvas.height)
  return canvas
}

async function print(canvas: OffscreenCanvas, quality: number) {
  const content = await canvas.convertToBlob({ type: 'image/webp', quality })
  return { content, width: canvas.width, height: canvas.height }
}

async function digest(content: Blob): Promise<string> {
  const hash = await crypto.subtle.digest('SHA-256', await content.arrayBuffer())
  return Array.from(new Uint8Array(hash), byte => byte.toString(16).padStart(2, '0')).join('')
}

function coloursOf(picture: Picture): string {
  const pixels = draw(picture, colourSide, colourSide).getContext('2d')!
  return encode(pixels.getImageData(0, 0, colourSide, colourSide).data, colourSide, colourSide, 4, 3)
}
