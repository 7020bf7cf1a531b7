/// <reference lib="webworker" />
import { encode } from 'blurhash'
import { sha256 } from '../sha256'
import type { DarkroomAnswer, DarkroomJob, DevelopedPhoto, PhotoCrop, PhotoOrder } from './photos'

type Picture = ImageBitmap | OffscreenCanvas

/** 38 MB of memory, and more than any print needs. */
const mostPixels = { width: 4096, height: 2304 }
const longestSide = 4096
const previewSide = 1080
/** Of the little picture whose colours stand in for a photo. */
const colourSide = 32

let opened: ImageBitmap

addEventListener('message', async ({ data: { photo, order } }: MessageEvent<DarkroomJob>) => {
  try {
    if (photo) opened = await read(photo)
    if (order) answer({ done: await develop(order) })
    else {
      const done = preview()
      answer({ done }, [done])
    }
  } catch (error) {
    answer({ problem: error instanceof Error ? error.name : 'Error' })
  }
})

const answer = (message: DarkroomAnswer, transfer: Transferable[] = []) => postMessage(message, { transfer })

/** The photo stays open meanwhile. */
function preview(): ImageBitmap {
  const { width, height } = opened
  const scale = Math.sqrt((mostPixels.width * mostPixels.height) / (width * height))
  if (scale < 1) opened = draw(opened, whole, width * scale, height * scale).transferToImageBitmap()
  return shrink(opened, previewSide).transferToImageBitmap()
}

async function develop({ crop, size, thumbnail }: PhotoOrder): Promise<DevelopedPhoto> {
  const main = shrink(opened, size.shortSide, crop)
  const file = await print(main, size.quality)
  const hash = await sha256(await file.content.arrayBuffer())
  if (!thumbnail) return { file, sha256: hash }
  const small = shrink(main, thumbnail.shortSide)
  return { file, sha256: hash, thumbnail: await print(small, thumbnail.quality), blurhash: coloursOf(small) }
}

/** Upright, whichever way the phone was held. */
async function read(photo: Blob): Promise<ImageBitmap> {
  // Only this decoder makes a JPEG smaller while it reads: 48 megapixels would fill 190 MB. Where its frames know
  // no rotation yet, they lie on their side.
  if (photo.type === 'image/jpeg' && 'rotation' in (globalThis.VideoFrame?.prototype ?? {})) {
    const { width: desiredWidth, height: desiredHeight } = mostPixels
    const decoder = new ImageDecoder({ type: photo.type, data: photo.stream(), desiredWidth, desiredHeight })
    try {
      const { image } = await decoder.decode()
      const picture = await createImageBitmap(image)
      image.close()
      return picture
    } catch {
      // It may be another kind of picture under a wrong name.
    } finally {
      decoder.close()
    }
  }
  return createImageBitmap(photo)
}

const whole: PhotoCrop = { left: 0, top: 0, width: 1, height: 1 }

function shrink(picture: Picture, shortSide: number, piece = whole) {
  const width = piece.width * picture.width
  const height = piece.height * picture.height
  const scale = Math.min(1, shortSide / Math.min(width, height), longestSide / Math.max(width, height))
  return draw(picture, piece, width * scale, height * scale)
}

function draw(picture: Picture, piece: PhotoCrop, width: number, height: number) {
  const canvas = new OffscreenCanvas(Math.max(1, Math.round(width)), Math.max(1, Math.round(height)))
  const context = canvas.getContext('2d')!
  context.imageSmoothingQuality = 'high'
  // What is see-through was made for paper.
  context.fillStyle = 'white'
  context.fillRect(0, 0, canvas.width, canvas.height)
  context.drawImage(
    picture,
    piece.left * picture.width,
    piece.top * picture.height,
    piece.width * picture.width,
    piece.height * picture.height,
    0,
    0,
    canvas.width,
    canvas.height,
  )
  return canvas
}

async function print(canvas: OffscreenCanvas, quality: number) {
  const { width, height } = canvas
  let content = await canvas.convertToBlob({ type: 'image/webp', quality })
  // Safari writes no WebP, and hands out a PNG without a word.
  if (content.type !== 'image/webp') {
    const { writeWebp } = await import('./webp')
    content = await writeWebp(canvas.getContext('2d')!.getImageData(0, 0, width, height), quality)
  }
  return { content, width, height }
}

function coloursOf(picture: Picture): string {
  const pixels = draw(picture, whole, colourSide, colourSide).getContext('2d')!
  return encode(pixels.getImageData(0, 0, colourSide, colourSide).data, colourSide, colourSide, 4, 3)
}
