/// <reference lib="webworker" />
import { encode } from 'blurhash'
import { sha256 } from '../files/sha256'
import { isVast, tooLarge } from '../pictures/vast'
import { colour } from './colour'
import { isOnItsSide, type PhotoEdit, printSize, type Size, wholePhoto } from './photo_edit'
import { notLoaded } from './photo_problem'
import type { DarkroomAnswer, DarkroomJob, DevelopedPhoto, PhotoOrder, PhotoPreview } from './photos'

type Picture = ImageBitmap | OffscreenCanvas
type TurnedFrame = VideoFrame & { rotation: number; flip: boolean }

/** No photo is decoded larger: this takes 38 MB of memory, and is more than any print needs. */
const mostPixels = { width: 4096, height: 2304 }
const previewSide = 1080
/** The side of the little picture whose colours stand in for a photo. */
const colourSide = 32

let opened: ImageBitmap
let openAgain: () => Promise<void>

addEventListener(
  'message',
  async ({ data: { photo, looksVast, order, shown } }: MessageEvent<DarkroomJob>) => {
    try {
      if (photo instanceof Blob && !order) await (openAgain = () => open(photo, looksVast))()
      else if (photo) opened = await read(photo, looksVast)
      else if (isGone(opened)) await openAgain()
      answer({ done: await (order ? develop(order) : shown ? show(shown.edit, shown.shortSide) : preview()) })
    } catch (error) {
      answer({ problem: error instanceof Error ? error.name : 'Error' })
    }
  },
)

const answer = (message: DarkroomAnswer) => postMessage(message)

/** For more than one job: so it gets no larger than it must be, and nowhere see-through. */
async function open(photo: Blob, looksVast?: boolean) {
  opened = await read(photo, looksVast)
  const { width, height } = opened
  const scale = Math.min(1, Math.sqrt((mostPixels.width * mostPixels.height) / (width * height)))
  if (scale === 1 && photo.type === 'image/jpeg') return
  const size = { width: Math.round(width * scale), height: Math.round(height * scale) }
  opened = draw(opened, size).transferToImageBitmap()
}

/**
 * Phones take the graphics from an app that is not in front, and with them all that was drawn there. It is see-through
 * then, as no photo is here.
 */
function isGone(picture: Picture) {
  const context = new OffscreenCanvas(256, 256).getContext('2d')!
  context.drawImage(picture, 0, 0, 256, 256)
  return context.getImageData(128, 128, 1, 1).data[3] === 0
}

const preview = async (): Promise<PhotoPreview> => ({
  preview: await show(),
  size: { width: opened.width, height: opened.height },
})

async function show(edit?: PhotoEdit, shortSide = previewSide) {
  const canvas = shrink(opened, shortSide, edit)
  return finished(canvas, await canvas.convertToBlob({ type: 'image/jpeg', quality: 0.9 }))
}

/** What was made of a canvas, unless the phone has taken that away meanwhile. */
function finished<T>(canvas: OffscreenCanvas, made: T) {
  if (isGone(canvas)) throw new DOMException('The phone has taken the graphics away', 'GraphicsLost')
  return made
}

async function develop({ edit, layers, size, thumbnail }: PhotoOrder): Promise<DevelopedPhoto> {
  const main = shrink(opened, size.shortSide, edit)
  if (edit?.colorMatrix) {
    const context = main.getContext('2d')!
    const pixels = context.getImageData(0, 0, main.width, main.height)
    colour(pixels.data, edit.colorMatrix)
    context.putImageData(pixels, 0, 0)
  }
  if (layers) lay(layers, main)
  const file = finished(main, await print(main, size.quality))
  const hash = await sha256(await file.content.arrayBuffer())
  if (!thumbnail) return { file, sha256: hash }
  const small = shrink(main, thumbnail.shortSide)
  return { file, sha256: hash, thumbnail: await print(small, thumbnail.quality), blurhash: coloursOf(small) }
}

/** Upright, whichever way the phone was held. */
async function read(photo: Blob | ImageBitmap, looksVast = false): Promise<ImageBitmap> {
  if (photo instanceof ImageBitmap) return photo
  const jpeg = await readJpeg(photo)
  const mustShrink = looksVast || (jpeg !== undefined && isVast(jpeg))
  // Only this decoder makes a JPEG smaller while it reads: 192 megapixels take 20 MB, and would fill 770. Where its
  // frames know no rotation yet, they lie on their side.
  const canShrink = globalThis.ImageDecoder && 'rotation' in VideoFrame.prototype
  if (jpeg && canShrink && (jpeg.comesByLines || !mustShrink)) {
    const { width: desiredWidth, height: desiredHeight } = mostPixels
    const decoder = new ImageDecoder({
      type: 'image/jpeg',
      data: photo.stream(),
      desiredWidth,
      desiredHeight,
    })
    try {
      return await upright((await decoder.decode()).image)
    } catch {
      // The photo is mirrored: the way below knows that.
    } finally {
      decoder.close()
    }
  }
  if (mustShrink) throw new DOMException('It would have to be opened whole', tooLarge)
  return createImageBitmap(photo)
}

interface Jpeg extends Size {
  /** As cameras write it. Any other is held whole, in full size, before it gets smaller. */
  readonly comesByLines: boolean
}

/** What a JPEG is in truth: browsers believe a note in it that tells another size. Undefined for any other file. */
async function readJpeg(photo: Blob): Promise<Jpeg | undefined> {
  let frame: (Jpeg & { colours: number }) | undefined
  for (let start = 2; ; ) {
    const part = new DataView(await photo.slice(start, start + 10).arrayBuffer())
    if (part.byteLength < 10) return undefined
    const [mark, length] = [part.getUint16(0), part.getUint16(2)]
    if (mark < 0xff00) return undefined
    // The picture begins: all of its colours have to come together.
    if (mark === 0xffda)
      return frame && { ...frame, comesByLines: frame.comesByLines && part.getUint8(4) === frame.colours }
    if (mark >= 0xffc0 && mark <= 0xffc2)
      frame = {
        height: part.getUint16(5),
        width: part.getUint16(7),
        colours: part.getUint8(9),
        comesByLines: mark !== 0xffc2,
      }
    start += 2 + length
  }
}

/** A bitmap made of a turned frame lies on its side now and then, so the frame is turned back before, and the bitmap after. */
async function upright(image: VideoFrame): Promise<ImageBitmap> {
  const { rotation, flip } = image as TurnedFrame
  const lying = new VideoFrame(image, { rotation: (360 - rotation) % 360 } as VideoFrameInit)
  image.close()
  const picture = await createImageBitmap(lying)
  lying.close()
  // Hardly any phone mirrors photos: the slower way knows how to read them.
  if (flip) throw new Error('mirrored')
  if (rotation === 0) return picture
  const { width, height } = picture
  const size = rotation % 180 ? { width: height, height: width } : { width, height }
  return draw(picture, size, { ...wholePhoto, quarterTurns: rotation / 90 }).transferToImageBitmap()
}

const shrink = (picture: Picture, shortSide: number, edit?: PhotoEdit) =>
  draw(picture, printSize(picture, shortSide, edit), edit)

function draw(picture: Picture, { width, height }: Size, edit: PhotoEdit = wholePhoto) {
  const canvas = new OffscreenCanvas(width, height)
  const context = canvas.getContext('2d')!
  context.imageSmoothingQuality = 'high'
  // See-through places become white, as on paper.
  context.fillStyle = 'white'
  context.fillRect(0, 0, width, height)
  const { quarterTurns = 0, flipHorizontal, flipVertical } = edit
  context.translate(width / 2, height / 2)
  context.rotate((quarterTurns * Math.PI) / 2)
  context.scale(flipHorizontal ? -1 : 1, flipVertical ? -1 : 1)
  const [across, down] = isOnItsSide(edit) ? [height, width] : [width, height]
  context.drawImage(
    picture,
    edit.left * picture.width,
    edit.top * picture.height,
    edit.width * picture.width,
    edit.height * picture.height,
    -across / 2,
    -down / 2,
    across,
    down,
  )
  context.resetTransform()
  return canvas
}

function lay(layers: ImageBitmap, canvas: OffscreenCanvas) {
  if (layers.width !== canvas.width || layers.height !== canvas.height)
    throw new Error('Photo overlay does not match the export canvas')
  canvas.getContext('2d')!.drawImage(layers, 0, 0)
  layers.close()
}

async function print(canvas: OffscreenCanvas, quality: number) {
  const { width, height } = canvas
  let content = await canvas.convertToBlob({ type: 'image/webp', quality })
  // Safari writes no WebP, and hands out a PNG without a word.
  if (content.type !== 'image/webp') {
    const writeWebp = await loadWriter()
    content = await writeWebp(canvas.getContext('2d')!.getImageData(0, 0, width, height), quality)
  }
  return { content, width, height }
}

async function loadWriter() {
  try {
    const { loadEncoder, writeWebp } = await import('./webp')
    await loadEncoder()
    return writeWebp
  } catch (error) {
    // Phones in Lockdown Mode have no WebAssembly: no line would help them.
    throw 'WebAssembly' in globalThis ? new DOMException(`${error}`, notLoaded) : error
  }
}

function coloursOf(picture: Picture): string {
  const pixels = draw(picture, { width: colourSide, height: colourSide }).getContext('2d')!
  return encode(pixels.getImageData(0, 0, colourSide, colourSide).data, colourSide, colourSide, 4, 3)
}
