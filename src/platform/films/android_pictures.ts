import type { Size } from '../photos/photo_edit'

let needed = (stored: Size) => stored

/** Tells how large the pictures of decoders must be at least: where they are copied, they get no larger. */
export const needPictures = (sizeFor: (stored: Size) => Size) => {
  needed = sizeFor
}

/**
 * On Androids, Chrome's decoder may paint a later picture over one that it has handed out, unless that is copied at once.
 * The library does so, too, but in full size and also with pictures that lie in plain memory, which took twice the
 * time and eight times the memory. So it must not learn that this is an Android.
 */
export function copyPicturesOfAndroid() {
  const { userAgent } = navigator
  if (!globalThis.VideoDecoder || !/Android.*Chrome/.test(userAgent)) return
  Object.defineProperty(navigator, 'userAgent', { value: userAgent.replace('Android', '') })
  globalThis.VideoDecoder = class extends VideoDecoder {
    #isEnding = false

    constructor({ output, error }: VideoDecoderInit) {
      const copies = new Copies()
      super({ output: picture => output(copies.of(picture, this.#isEnding)), error })
    }

    override async flush() {
      this.#isEnding = true
      await super.flush()
      this.#isEnding = false
    }
  }
}

class Copies {
  #pen: OffscreenCanvasRenderingContext2D | undefined

  of(picture: VideoFrame, isEnding: boolean): VideoFrame {
    // Only what a program has decoded is kept in this way, and that lies in plain memory.
    if (picture.format === 'I420') return picture
    const pen = this.#penFor(needed(picture.visibleRect!))
    const { canvas } = pen
    pen.drawImage(picture, 0, 0, canvas.width, canvas.height)
    // The graphics card may draw later than the decoder ends: whoever reads waits for it.
    if (isEnding) pen.getImageData(0, 0, 1, 1)
    const { timestamp, duration } = picture
    picture.close()
    return new VideoFrame(canvas, { timestamp, ...(duration !== null && { duration }) })
  }

  #penFor({ width, height }: Size) {
    const { canvas } = (this.#pen ??= new OffscreenCanvas(width, height).getContext('2d', { alpha: false })!)
    if (canvas.width !== width || canvas.height !== height) Object.assign(canvas, { width, height })
    return this.#pen
  }
}
