/*
 * Turns each decoded frame into one of the film's size: cut out, turned, mirrored, recoloured and
 * with layers on top. A frame first becomes planes of light, blue and red: copied straight from
 * its memory, recoded from packed RGB, or drawn on a canvas where its format can't be read. Each
 * plane then follows its course into one shared picture, from which the new frame is built.
 * Courses, colour change and layers are worked out when first needed and then kept. As the memory
 * is shared too, one call of paint must end before the next begins.
 */
import { type PhotoEdit, type Size, wholePhoto } from '../photos/photo_edit'
import { type Change, changeIn, FilmPicture, type Layers, layersOf, writtenIn } from './film_colours'
import type { Painting } from './film_painters'
import { type Camera, type Course, courseOf, follow, type Layout, sizeNeeded } from './film_pixels'

/**
 * Serves both to turn red, green and blue into light and colours and to label the painted frame.
 * The two must agree, or players would show other colours.
 */
const plainSpace: VideoColorSpaceInit = {
  primaries: 'bt709',
  transfer: 'bt709',
  matrix: 'bt709',
  fullRange: false,
}

/** Where the values of a picture are, and how they are meant. */
interface Source {
  readonly planes: readonly { readonly values: Uint8Array; readonly layout: Layout }[]
  readonly space: VideoColorSpaceInit
}

/**
 * Paints one picture after the other into the same memory. In plain code: without a graphics card a canvas takes ten
 * times as long, and with one its pixels come back slowly. And in the film's own kind of colours, which are half as
 * many values as red, green and blue.
 */
export class FilmPainter {
  readonly #size: Size
  readonly #camera: Camera
  readonly #look: PhotoEdit
  readonly #picture: FilmPicture
  readonly #drawn: Uint8ClampedArray | undefined
  #courses?: readonly Course[]
  #change?: Change
  #layers?: Layers
  #memory = new Uint8Array()
  #pen: OffscreenCanvasRenderingContext2D | undefined
  #recoded: FilmPicture | undefined

  constructor({ size, camera, look = wholePhoto, layers }: Painting) {
    this.#size = size
    this.#camera = camera
    this.#look = look
    this.#picture = new FilmPicture(size)
    // Read out before the bitmap is closed. The pixels stay red, green and blue until the first
    // frame tells in which space they must be written.
    this.#drawn = layers && pixelsOf(layers, size)
    layers?.close()
  }

  async paint(picture: VideoFrame): Promise<VideoFrame> {
    const { planes, space } = await this.#read(picture)
    // Kept from the first frame, so later ones must have the same size and layout. The colour
    // planes aim at half the sides: 640 by 360 for a film of 1280 by 720.
    this.#courses ??= planes.map(({ layout }, i) =>
      courseOf(layout, this.#camera, i === 0 ? this.#size : half(this.#size), this.#look),
    )
    const { light, blue, red, values } = this.#picture
    for (const [i, target] of [light, blue, red].entries())
      follow(this.#courses[i]!, planes[i]!.values, target)
    const { colorMatrix } = this.#look
    // Comes before the layers, so that these keep their own colours.
    if (colorMatrix) this.#picture.recolour((this.#change ??= changeIn(space, colorMatrix)))
    if (this.#drawn)
      this.#picture.layOver((this.#layers ??= layersOf(this.#drawn, this.#size, writtenIn(space))))
    const { width, height } = this.#size
    // The constructor copies the values, so the next picture can be painted over them. The real
    // time is set in film_pictures, where the frame becomes a VideoSample.
    return new VideoFrame(values, {
      format: 'I420',
      codedWidth: width,
      codedHeight: height,
      timestamp: 0,
      colorSpace: space,
    })
  }

  async #read(picture: VideoFrame): Promise<Source> {
    const { format, colorSpace } = picture
    const size = sizeOf(picture)
    const isPlain = format?.startsWith('RGB') || format?.startsWith('BGR')
    // Packed pixels with an odd side are drawn, too: sizeNeeded gives the canvas even sides.
    if (format !== 'I420' && format !== 'NV12' && !(isPlain && isEven(size))) return this.#draw(picture)
    const length = picture.allocationSize()
    if (this.#memory.length !== length) this.#memory = new Uint8Array(length)
    const [light, blue, red] = await picture.copyTo(this.#memory)
    if (isPlain) return this.#recode(this.#memory, size, format!.startsWith('B'))
    const colours = half(size)
    // NV12 keeps blue and red by turns in one plane, so both are read in steps of 2, and red
    // starts one value later.
    const plane = (size: Size, step: number, { offset, stride }: PlaneLayout, skipped = 0) => ({
      values: this.#memory.subarray(offset + skipped),
      layout: { ...size, step, stride },
    })
    const { primaries, transfer, matrix, fullRange } = colorSpace
    return {
      planes: [
        plane(size, 1, light!),
        ...(red
          ? [plane(colours, 1, blue!), plane(colours, 1, red)]
          : [0, 1].map(i => plane(colours, 2, blue!, i))),
      ],
      space: { primaries, transfer, matrix, fullRange },
    }
  }

  /** Some phones keep their pictures to themselves: then the canvas makes them as small as they are needed. */
  #draw(picture: VideoFrame): Source {
    const size = sizeNeeded(sizeOf(picture), this.#camera, this.#size, this.#look)
    const { width, height } = size
    this.#pen ??= new OffscreenCanvas(width, height).getContext('2d', { willReadFrequently: true })!
    this.#pen.drawImage(picture, 0, 0, width, height)
    return this.#recode(this.#pen.getImageData(0, 0, width, height).data, size)
  }

  #recode(pixels: ArrayLike<number>, size: Size, isBlueFirst = false): Source {
    const recoded = (this.#recoded ??= new FilmPicture(size))
    recoded.take(pixels, writtenIn(plainSpace), isBlueFirst)
    // A view of the same memory, not a copy: it holds only until the next picture is recoded.
    const plane = (values: Uint8ClampedArray, { width, height }: Size) => ({
      values: new Uint8Array(values.buffer, values.byteOffset, values.length),
      layout: { width, height, step: 1, stride: width },
    })
    const { light, blue, red } = recoded
    return {
      planes: [plane(light, size), ...[blue, red].map(values => plane(values, half(size)))],
      space: plainSpace,
    }
  }
}

/**
 * By default copyTo gives just the visible part, so that size counts before the coded one, which
 * may include padding.
 */
const sizeOf = ({ visibleRect, codedWidth, codedHeight }: VideoFrame) => ({
  width: visibleRect?.width ?? codedWidth,
  height: visibleRect?.height ?? codedHeight,
})

const isEven = ({ width, height }: Size) => width % 2 === 0 && height % 2 === 0

/**
 * Rounded up, as colour planes are where a side is odd: 5 becomes 3.
 */
const half = ({ width, height }: Size) => ({ width: Math.ceil(width / 2), height: Math.ceil(height / 2) })

function pixelsOf(picture: ImageBitmap | VideoFrame, { width, height }: Size) {
  const context = new OffscreenCanvas(width, height).getContext('2d', { willReadFrequently: true })!
  context.drawImage(picture, 0, 0, width, height)
  return context.getImageData(0, 0, width, height).data
}
