import type { Size } from '@/platform/photos/photo_edit'
import { type Affine, inTurn, type Point, scale } from '../../domain/edit/affine'
import { type Layer, placeIn } from '../../domain/edit/layers'
import { type Area, areaOf, paintLayers } from './layer_painter'

/**
 * A canvas with texts and drawings. While a finger is at work, only what it changes is painted anew: the others lie
 * ready, as they were.
 */
export class Paper {
  #view: Affine = [1, 0, 0, 1, 0, 0]
  #below: OffscreenCanvas | undefined
  #above: OffscreenCanvas | undefined
  /** Where the layer in hand was painted last. */
  #last: Area | undefined

  constructor(private readonly canvas: HTMLCanvasElement) {}

  /** `view`: from the picture to the page, where the canvas is `shown` in this size. */
  show(layers: readonly Layer[], view: Affine, shown: Size) {
    this.#putAway()
    const { canvas } = this
    const width = Math.round(shown.width * devicePixelRatio)
    const height = Math.round(shown.height * devicePixelRatio)
    if (canvas.width !== width || canvas.height !== height) {
      canvas.width = width
      canvas.height = height
    }
    this.#view = inTurn(view, scale(width / shown.width, height / shown.height))
    this.#pen.clearRect(0, 0, width, height)
    paintLayers(this.#pen, layers, this.#view)
  }

  /** Takes one layer into the hand, or a new one that will lie on top. */
  lift(layers: readonly Layer[], layer?: Layer) {
    this.#putAway()
    const at = layer ? layers.indexOf(layer) : layers.length
    this.#below = this.#paintApart(layers.slice(0, at))
    this.#above = this.#paintApart(layers.slice(at + 1))
    this.#last = layer && this.#areaOf(layer)
  }

  /** Paints the layer in hand as it is now. */
  carry(layer: Layer) {
    const area = this.#areaOf(layer)
    const box = join(area, this.#last ?? area)
    const path = new Path2D()
    path.rect(box.left, box.top, box.right - box.left, box.bottom - box.top)
    this.#within(path, box, pen => {
      this.#lay(this.#below)
      paintLayers(pen, [layer], this.#view)
      this.#lay(this.#above)
    })
    this.#last = area
  }

  /** Must come before `rub`: paints the words apart, which the eraser leaves. */
  startRubbing(layers: readonly Layer[]) {
    this.#putAway()
    this.#below = this.#paintApart(layers.filter(({ kind }) => kind === 'text'))
  }

  /** Rubs out all drawings between two points of the page. What is left there are the words. */
  rub(from: Point, to: Point, width: number) {
    const ratio = devicePixelRatio
    const radius = (width / 2) * ratio
    const [a, b] = [from, to].map(({ x, y }) => ({ x: x * ratio, y: y * ratio })) as [Point, Point]
    const length = Math.hypot(b.x - a.x, b.y - a.y) || 1
    const [x, y] = [(-(b.y - a.y) * radius) / length, ((b.x - a.x) * radius) / length]
    // All shapes run in the same direction, or holes would appear where they overlap.
    const path = new Path2D()
    for (const end of [a, b]) {
      path.moveTo(end.x + radius, end.y)
      path.arc(end.x, end.y, radius, 0, 2 * Math.PI)
    }
    path.moveTo(a.x - x, a.y - y)
    path.lineTo(b.x - x, b.y - y)
    path.lineTo(b.x + x, b.y + y)
    path.lineTo(a.x + x, a.y + y)
    path.closePath()
    const area = {
      left: Math.min(a.x, b.x) - radius,
      top: Math.min(a.y, b.y) - radius,
      right: Math.max(a.x, b.x) + radius,
      bottom: Math.max(a.y, b.y) + radius,
    }
    this.#within(path, area, () => this.#lay(this.#below))
  }

  /** An iPhone counts the memory of all canvases together, and frees it late. */
  dispose() {
    this.#putAway()
    this.canvas.width = this.canvas.height = 0
  }

  get #pen() {
    return this.canvas.getContext('2d')!
  }

  /** Paints a part of the canvas anew, which lies in this box. */
  #within(part: Path2D, { left, top, right, bottom }: Area, paint: (pen: CanvasRenderingContext2D) => void) {
    const pen = this.#pen
    pen.save()
    pen.clip(part)
    pen.clearRect(left, top, right - left, bottom - top)
    paint(pen)
    pen.restore()
  }

  #lay(apart: OffscreenCanvas | undefined) {
    if (apart) this.#pen.drawImage(apart, 0, 0)
  }

  #paintApart(layers: readonly Layer[]) {
    if (layers.length === 0) return undefined
    const apart = new OffscreenCanvas(this.canvas.width, this.canvas.height)
    paintLayers(apart.getContext('2d')!, layers, this.#view)
    return apart
  }

  #putAway() {
    for (const apart of [this.#below, this.#above]) if (apart) apart.width = apart.height = 0
    this.#below = this.#above = this.#last = undefined
  }

  #areaOf(layer: Layer) {
    return areaOf(layer, placeIn(this.#view, layer))
  }
}

const join = (a: Area, b: Area): Area => ({
  left: Math.min(a.left, b.left),
  top: Math.min(a.top, b.top),
  right: Math.max(a.right, b.right),
  bottom: Math.max(a.bottom, b.bottom),
})
