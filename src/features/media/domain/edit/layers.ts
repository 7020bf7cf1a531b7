import type { Size } from '@/platform/photos/photo_edit'
import {
  type Affine,
  apply,
  growthOf,
  inTurn,
  inverse,
  move,
  type Point,
  rotate,
  scale,
  turnOf,
} from './affine'
import type { Frame } from './frame'

/**
 * Where something lies on the picture itself, however that is framed, turned and mirrored. All lengths are thousandths
 * of the picture's shorter side.
 */
export interface Place extends Point {
  readonly scale: number
  /** Clockwise, in degrees. */
  readonly turn: number
}

interface Placed extends Place {
  readonly id: number
}

export interface TextLayer extends Placed {
  readonly kind: 'text'
  readonly words: string
  readonly colour: string
  /** What the words stand on: nothing, their colour, or a hint of it. */
  readonly ground: 'none' | 'full' | 'pale'
  readonly align: 'left' | 'center' | 'right'
  /** The size of the letters, before the layer is scaled. */
  readonly size: number
}

/** A way of the finger: x and y in turn. */
export interface Stroke {
  readonly points: readonly number[]
  readonly width: number
}

export type Shape = 'free' | 'arrow' | 'rectangle' | 'circle'

export interface Drawing extends Placed, Stroke {
  readonly kind: 'drawing'
  /** Only a free drawing has more than two points. */
  readonly shape: Shape
  readonly colour: string
  readonly isFilled?: boolean
  /** Where it was rubbed out. */
  readonly holes?: readonly Stroke[]
}

export type Layer = TextLayer | Drawing

const unit = (picture: Size) => Math.min(picture.width, picture.height) / 1000

/** Turns places on the picture into places on the screen, where its frame has the size `shown`. */
export function viewOf(frame: Frame, picture: Size, shown: Size): Affine {
  const across = frame.quarterTurns % 2 === 0 ? shown.width : shown.height
  const one = unit(picture)
  return inTurn(
    move(
      (-(frame.left + frame.width / 2) * picture.width) / one,
      (-(frame.top + frame.height / 2) * picture.height) / one,
    ),
    scale((across * one) / (frame.width * picture.width)),
    scale(frame.flipHorizontal ? -1 : 1, frame.flipVertical ? -1 : 1),
    rotate(90 * frame.quarterTurns),
    move(shown.width / 2, shown.height / 2),
  )
}

const isMirrored = ([a, b, c, d]: Affine) => a * d < b * c

const standing = ({ x, y, scale: growth, turn }: Place) => inTurn(scale(growth), rotate(turn), move(x, y))

/** Turns places in a layer into places on the screen. Drawings are mirrored with the picture, words never. */
export const placeIn = (view: Affine, layer: Layer): Affine =>
  layer.kind === 'text' && isMirrored(view)
    ? inTurn(scale(-1, 1), standing(layer), view)
    : inTurn(standing(layer), view)

/** The layer after `change`, which was done to it on the screen. */
export function carried<T extends Place>(layer: T, view: Affine, change: Affine): T {
  const now = inTurn(standing(layer), view, change, inverse(view))
  return { ...layer, x: now[4], y: now[5], scale: growthOf(now), turn: turnOf(now) }
}

/** The place on the picture of what was made upright on the screen, around this point and in pixels. */
export function placeFor(view: Affine, { x, y }: Point): Place {
  const upright = inTurn(isMirrored(view) ? scale(-1, 1) : scale(1), move(x, y), inverse(view))
  return { x: upright[4], y: upright[5], scale: growthOf(upright), turn: turnOf(upright) }
}

/** Puts a changed layer in its old place, and a new one on top. */
export const withLayer = (layers: readonly Layer[], layer: Layer): readonly Layer[] =>
  layers.some(({ id }) => id === layer.id)
    ? layers.map(each => (each.id === layer.id ? layer : each))
    : [...layers, layer]

export const nextId = (layers: readonly Layer[]) => Math.max(0, ...layers.map(({ id }) => id)) + 1

/** What a finger has drawn, from its way in the picture. */
export function drawn(
  points: readonly number[],
  drawing: Omit<Drawing, keyof Place | 'kind' | 'points'>,
): Drawing {
  const middleOf = (first: 0 | 1) => {
    const parts = points.filter((_, at) => at % 2 === first)
    return (Math.min(...parts) + Math.max(...parts)) / 2
  }
  const [x, y] = [middleOf(0), middleOf(1)]
  const around = points.map((part, at) => rounded(part - (at % 2 === 0 ? x : y)))
  return { ...drawing, kind: 'drawing', points: around, x, y, scale: 1, turn: 0 }
}

/** How far a point is from the nearest place of a way through `points`. */
export function distanceTo(points: readonly number[], { x, y }: Point) {
  let least = Number.POSITIVE_INFINITY
  for (let i = 0; i < points.length; i += 2) {
    const [ax, ay] = [points[i]!, points[i + 1]!]
    const [bx, by] = [points[i + 2] ?? ax, points[i + 3] ?? ay]
    const length = (bx - ax) ** 2 + (by - ay) ** 2
    const along = length && Math.max(0, Math.min(1, ((x - ax) * (bx - ax) + (y - ay) * (by - ay)) / length))
    least = Math.min(least, Math.hypot(ax + along * (bx - ax) - x, ay + along * (by - ay) - y))
  }
  return least
}

/** Rubs out what was drawn along this way in the picture, and no words. */
export const erased = (layers: readonly Layer[], way: Stroke): readonly Layer[] =>
  layers.map(layer => {
    if (layer.kind === 'text') return layer
    const hole = holeIn(layer, way)
    return hole ? { ...layer, holes: [...(layer.holes ?? []), hole] } : layer
  })

/** The part of the eraser's way that touches the drawing, in the drawing's own coordinates. */
function holeIn(layer: Drawing, { points, width }: Stroke): Stroke | undefined {
  const back = inverse(standing(layer))
  const own = points.flatMap((x, at) => (at % 2 ? [] : [apply(back, { x, y: points[at + 1]! })]))
  const hole = width / layer.scale
  const reach = (layer.width + hole) / 2
  const [right, bottom] = extentOf(layer.points).map(half => half + reach) as [number, number]
  const isTouched = ({ x, y }: Point) =>
    Math.abs(x) < right &&
    Math.abs(y) < bottom &&
    (layer.shape !== 'free' || distanceTo(layer.points, { x, y }) < reach)
  // A quick finger leaves its points far apart.
  const touches = own.map((to, i) => stepsTo(to, own[i - 1] ?? to, reach / 4).some(isTouched))
  const first = touches.indexOf(true)
  if (first < 0) return undefined
  const touching = own.slice(Math.max(0, first - 1), touches.lastIndexOf(true) + 1)
  return { points: touching.flatMap(({ x, y }) => [rounded(x), rounded(y)]), width: hole }
}

/** Points on the way from one to another, no further apart than this. */
function stepsTo(to: Point, from: Point, length: number): readonly Point[] {
  const count = Math.max(1, Math.ceil(Math.hypot(to.x - from.x, to.y - from.y) / length))
  return Array.from({ length: count + 1 }, (_, i) => ({
    x: from.x + ((to.x - from.x) * i) / count,
    y: from.y + ((to.y - from.y) * i) / count,
  }))
}

/** How far the points lie from the middle, to the side and down. */
export const extentOf = (points: readonly number[]): readonly [number, number] => {
  const farthest = (first: 0 | 1) =>
    points.reduce((most, part, at) => (at % 2 === first ? Math.max(most, Math.abs(part)) : most), 0)
  return [farthest(0), farthest(1)]
}

/** Finer than anybody sees, and short to write down. */
const rounded = (length: number) => Math.round(10 * length) / 10
