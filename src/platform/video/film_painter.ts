import type { VideoSample } from 'mediabunny'
import { colour } from '../photos/colour'
import { isOnItsSide, type PhotoEdit, type Size, wholePhoto } from '../photos/photo_edit'

/** Draws one picture after the other on the same canvas. */
export class FilmPainter {
  readonly canvas: OffscreenCanvas
  readonly #context: OffscreenCanvasRenderingContext2D

  constructor(
    { width, height }: Size,
    private readonly look: PhotoEdit = wholePhoto,
    private readonly layers?: ImageBitmap,
  ) {
    this.canvas = new OffscreenCanvas(width, height)
    // Colours are computed here: from the graphics card their pixels would take the long way round.
    this.#context = this.canvas.getContext('2d', {
      alpha: false,
      willReadFrequently: look.colorMatrix !== undefined,
    })!
  }

  paint(picture: VideoSample) {
    const context = this.#context
    const { width, height } = this.canvas
    const { quarterTurns = 0, flipHorizontal, flipVertical, colorMatrix } = this.look
    const [across, down] = isOnItsSide(this.look) ? [height, width] : [width, height]
    context.save()
    context.translate(width / 2, height / 2)
    context.rotate((quarterTurns * Math.PI) / 2)
    context.scale(flipHorizontal ? -1 : 1, flipVertical ? -1 : 1)
    picture.draw(
      context,
      this.look.left * picture.displayWidth,
      this.look.top * picture.displayHeight,
      this.look.width * picture.displayWidth,
      this.look.height * picture.displayHeight,
      -across / 2,
      -down / 2,
      across,
      down,
    )
    context.restore()
    if (colorMatrix) colour(context, colorMatrix)
    if (this.layers) context.drawImage(this.layers, 0, 0)
  }
}
