import { getStroke } from 'perfect-freehand'
import type { Size } from '@/platform/photos/photo_edit'
import { type Affine, apply, inTurn, inverse, move, type Point } from '../../domain/edit/affine'
import {
  type Drawing,
  distanceTo,
  extentOf,
  type Layer,
  placeIn,
  type Stroke,
  type TextLayer,
} from '../../domain/edit/layers'
import { lettering, linesOf, setLetters } from './layer_text'
import { groundOf, lettersOn } from './palette'

type Pen = CanvasRenderingContext2D | OffscreenCanvasRenderingContext2D

/** Draws everything that lies on a picture, the lowest first. `view`: from the picture to the canvas. */
export function paintLayers(pen: Pen, layers: readonly Layer[], view: Affine) {
  for (const layer of layers) {
    const place = placeIn(view, layer)
    if (layer.kind === 'text') {
      pen.setTransform(...place)
      write(pen, layer)
    } else if (layer.holes) paintWithHoles(pen, layer, place)
    else {
      pen.setTransform(...place)
      draw(pen, layer)
    }
  }
  pen.resetTransform()
}

/** The size of the box around a layer, before the layer is scaled. */
export function sizeOf(layer: Layer): Size {
  if (layer.kind === 'text') {
    const { lines, width } = linesOf(layer)
    return {
      width: width + 2 * lettering.paddingX * layer.size,
      height: (lines.length * lettering.lineHeight + 2 * lettering.paddingY) * layer.size,
    }
  }
  const [right, bottom] = extentOf(layer.points)
  // The head of an arrow stands out.
  const edge = layer.shape === 'arrow' ? 5 * layer.width : layer.width
  return { width: 2 * right + edge, height: 2 * bottom + edge }
}

/** In pixels of a canvas. */
export interface Area {
  readonly left: number
  readonly top: number
  readonly right: number
  readonly bottom: number
}

/** All that a layer covers in this place, in whole pixels and a little more. */
export function areaOf(layer: Layer, place: Affine): Area {
  const { width, height } = sizeOf(layer)
  const corners = [-1, 1].flatMap(x =>
    [-1, 1].map(y => apply(place, { x: (x * width) / 2, y: (y * height) / 2 })),
  )
  const [xs, ys] = [corners.map(({ x }) => x), corners.map(({ y }) => y)]
  return {
    left: Math.floor(Math.min(...xs)) - 1,
    top: Math.floor(Math.min(...ys)) - 1,
    right: Math.ceil(Math.max(...xs)) + 1,
    bottom: Math.ceil(Math.max(...ys)) + 1,
  }
}

/** How far a finger may miss what it means, on the screen. */
const reach = 16

/** The layer that a finger means when it comes down here. */
export const layerAt = (layers: readonly Layer[], view: Affine, finger: Point) =>
  layers.findLast(layer => isAt(layer, view, finger))

function isAt(layer: Layer, view: Affine, finger: Point) {
  const place = placeIn(view, layer)
  const { x, y } = apply(inverse(place), finger)
  const give = reach / Math.hypot(place[0], place[1])
  const { width, height } = sizeOf(layer)
  const isInBox = (more: number) => Math.abs(x) < width / 2 + more && Math.abs(y) < height / 2 + more
  if (!isInBox(give)) return false
  if (
    layer.kind === 'drawing' &&
    layer.holes?.some(hole => distanceTo(hole.points, { x, y }) < hole.width / 2)
  )
    return false
  if (layer.kind === 'text' || layer.isFilled) return true
  const line = give + layer.width / 2
  if (layer.shape === 'free' || layer.shape === 'arrow') return distanceTo(layer.points, { x, y }) < line
  return !isInBox(-2 * line)
}

function write(pen: Pen, layer: TextLayer) {
  const { size, align, colour, ground } = layer
  const { width, height } = sizeOf(layer)
  if (ground !== 'none') {
    pen.fillStyle = groundOf(colour, ground)
    pen.beginPath()
    pen.roundRect(-width / 2, -height / 2, width, height, lettering.radius * size)
    pen.fill()
  }
  setLetters(pen, layer)
  pen.fillStyle = lettersOn(colour, ground)
  pen.textAlign = 'left'
  const { lines, width: longest } = linesOf(layer)
  const share = { left: 0, center: 0.5, right: 1 }[align]
  for (const [i, line] of lines.entries()) {
    const x = -longest / 2 + share * (longest - line.width)
    pen.fillText(line.words, x, (i - (lines.length - 1) / 2) * lettering.lineHeight * size)
  }
}

function draw(pen: Pen, { shape, points, width, colour, isFilled }: Drawing) {
  pen.fillStyle = pen.strokeStyle = colour
  pen.lineWidth = width
  pen.lineCap = pen.lineJoin = 'round'
  if (shape === 'free') return pen.fill(outlineOf({ points, width }))
  const [x1 = 0, y1 = 0, x2 = 0, y2 = 0] = points
  pen.beginPath()
  if (shape === 'rectangle')
    pen.rect(Math.min(x1, x2), Math.min(y1, y2), Math.abs(x2 - x1), Math.abs(y2 - y1))
  else if (shape === 'circle')
    pen.ellipse(0, 0, Math.abs(x2 - x1) / 2, Math.abs(y2 - y1) / 2, 0, 0, 2 * Math.PI)
  else {
    const direction = Math.atan2(y2 - y1, x2 - x1)
    const head = Math.min(4 * width, Math.hypot(x2 - x1, y2 - y1))
    pen.moveTo(x1, y1)
    pen.lineTo(x2, y2)
    for (const side of [-1, 1]) {
      const angle = direction + side * (Math.PI - 0.55)
      pen.moveTo(x2, y2)
      pen.lineTo(x2 + head * Math.cos(angle), y2 + head * Math.sin(angle))
    }
  }
  if (isFilled) pen.fill()
  pen.stroke()
}

/** Paints on a canvas of its own: the eraser must take nothing away that lies below. */
function paintWithHoles(pen: Pen, layer: Drawing, place: Affine) {
  const area = areaOf(layer, place)
  const [left, top] = [Math.max(0, area.left), Math.max(0, area.top)]
  const width = Math.min(pen.canvas.width, area.right) - left
  const height = Math.min(pen.canvas.height, area.bottom) - top
  if (width <= 0 || height <= 0) return
  const paper = new OffscreenCanvas(width, height)
  const own = paper.getContext('2d')!
  own.setTransform(...inTurn(place, move(-left, -top)))
  draw(own, layer)
  own.globalCompositeOperation = 'destination-out'
  for (const hole of layer.holes!) {
    own.lineWidth = hole.width
    own.stroke(wayOf(hole.points))
  }
  pen.resetTransform()
  pen.drawImage(paper, left, top)
  // An iPhone counts the memory of all canvases together, and frees it late.
  paper.width = paper.height = 0
}

function wayOf(points: readonly number[]) {
  const way = new Path2D()
  way.moveTo(points[0]!, points[1]!)
  // A mere touch leaves a round mark, too.
  for (let i = 0; i < points.length; i += 2) way.lineTo(points[i]!, points[i + 1]!)
  return way
}

const outlines = new WeakMap<readonly number[], Path2D>()

/** The outline of a line that looks drawn: thinner where the finger was fast. */
function outlineOf({ points, width }: Stroke): Path2D {
  const known = outlines.get(points)
  if (known) return known
  const pairs = Array.from({ length: points.length / 2 }, (_, i) => [points[2 * i]!, points[2 * i + 1]!])
  const outline = getStroke(pairs, { size: width, thinning: 0.35, smoothing: 0.6, streamline: 0.4 })
  const path = new Path2D()
  const middle = (i: number) => {
    const [a, b] = [outline[i % outline.length]!, outline[(i + 1) % outline.length]!]
    return [(a[0]! + b[0]!) / 2, (a[1]! + b[1]!) / 2] as const
  }
  if (outline.length > 0) path.moveTo(...middle(0))
  for (let i = 1; i <= outline.length; i++) {
    const [x, y] = outline[i % outline.length]!
    path.quadraticCurveTo(x!, y!, ...middle(i))
  }
  outlines.set(points, path)
  return path
}
