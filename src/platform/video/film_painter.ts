import type { VideoSample } from 'mediabunny'
import { colour } from '../photos/colour'
import type { PhotoEdit, Size } from '../photos/photo_edit'
import { type Course, courseOf, follow, layOver } from './film_pixels'

/**
 * Paints one picture after the other into the same memory. In plain code: without a graphics card a canvas takes ten
 * times as long, and with one its pixels come back slowly.
 */
export class FilmPainter {
  readonly picture: ImageData
  readonly #layers: Uint8ClampedArray | undefined
  #course?: Course
  #source = new Uint32Array()

  constructor(
    { width, height }: Size,
    private readonly look?: PhotoEdit,
    layers?: ImageBitmap,
  ) {
    this.picture = new ImageData(width, height)
    this.#layers = layers && pixelsOf(layers, layers)
    layers?.close()
  }

  async paint(picture: VideoSample) {
    await this.#read(picture)
    this.#course ??= courseOf(picture, this.picture, this.look)
    const { data } = this.picture
    follow(this.#course, this.#source, new Uint32Array(data.buffer))
    if (this.look?.colorMatrix) colour(data, this.look.colorMatrix)
    if (this.#layers) layOver(data, this.#layers)
  }

  async #read(picture: VideoSample) {
    const { codedWidth: width, codedHeight: height } = picture
    if (this.#source.length !== width * height) this.#source = new Uint32Array(width * height)
    // Older phones know no other pixels than those that the film has.
    if (sizeInColours(picture) === this.#source.byteLength)
      await picture.copyTo(this.#source, { format: 'RGBX' })
    else {
      const frame = picture.toVideoFrame()
      this.#source.set(new Uint32Array(pixelsOf(frame, { width, height }).buffer))
      frame.close()
    }
  }
}

function sizeInColours(picture: VideoSample) {
  try {
    return picture.allocationSize({ format: 'RGBX' })
  } catch {
    return undefined
  }
}

function pixelsOf(picture: ImageBitmap | VideoFrame, { width, height }: Size) {
  const context = new OffscreenCanvas(width, height).getContext('2d', { willReadFrequently: true })!
  context.drawImage(picture, 0, 0, width, height)
  return context.getImageData(0, 0, width, height).data
}
