import type { Point } from '@/platform/touch/pinch'
import { type CanvasWords, canvasRanges } from './canvas_words'

/** The height of the plane that words lie on. Here, all lengths are counted in its widths. */
const planeHeight = 16 / 9
/** Higher words become smaller, as a whole. */
const highest = 0.85 * planeHeight

/** `shape`: how high the words are, compared with their width, before they are turned. */
export function placeOf({ x, y, width, rotation }: CanvasWords, shape: number) {
  const [cos, sin] = [Math.abs(Math.cos(rotation)), Math.abs(Math.sin(rotation))]
  const height = width * shape
  const [across, down] = [width * cos + height * sin, width * sin + height * cos]
  const scale = Math.min(1, highest / height, 1 / across, planeHeight / down)
  const free: Point = { x: 1 - across * scale, y: planeHeight - down * scale }
  /** The middle of the words, on the plane. */
  const middle: Point = {
    x: free.x * x + (across * scale) / 2,
    y: free.y * y + (down * scale) / 2,
  }
  return { scale, free, middle }
}

/** What fingers have done to words since they took them. */
export interface Carried {
  readonly by: Point
  readonly growth: number
  /** In radians. */
  readonly turn: number
}

/** Words stay under the fingers that hold them, as far as the plane lets them. */
export function carriedWords(words: CanvasWords, shape: number, { by, growth, turn }: Carried): CanvasWords {
  const angle = words.rotation + turn
  const grown = {
    ...words,
    width: within('width', words.width * growth),
    fontSize: within('fontSize', words.fontSize * growth),
    rotation: Math.atan2(Math.sin(angle), Math.cos(angle)),
  }
  const { middle } = placeOf(words, shape)
  return movedTo(grown, shape, { x: middle.x + by.x, y: middle.y + by.y })
}

function movedTo(words: CanvasWords, shape: number, { x, y }: Point): CanvasWords {
  const { free } = placeOf(words, shape)
  // Words that fill the plane have no room to move, and lie in its middle.
  const share = (at: number, room: number, length: number) =>
    room < 0.001 ? 0.5 : (at - (length - room) / 2) / room
  return { ...words, x: within('x', share(x, free.x, 1)), y: within('y', share(y, free.y, planeHeight)) }
}

function within(key: keyof typeof canvasRanges, value: number) {
  const [least, most] = canvasRanges[key]
  return Math.max(least, Math.min(most, value))
}
