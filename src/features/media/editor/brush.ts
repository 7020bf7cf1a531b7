import { followGesture } from '@/platform/gestures'
import { apply, growthOf, inverse } from '../domain/edit/affine'
import { drawn, erased, type Layer, nextId, type Shape } from '../domain/edit/layers'
import type { Board } from './layer_view'

export interface Brush {
  readonly shape: Shape | 'eraser'
  readonly colour: string
  /** In pixels of the page. */
  readonly width: number
  /** Of a rectangle or a circle. */
  readonly isFilled: boolean
}

/** In pixels: closer points tell nothing. */
const step = 2

/** Lets a finger draw on a canvas, or rub out. Returns what ends that. */
export function followBrush(canvas: HTMLElement, brush: Brush, getBoard: () => Board | undefined) {
  let board: Board | undefined
  /** On the picture. */
  let points: number[] = []
  let last = { x: 0, y: 0 }
  let layers: readonly Layer[] = []

  const add = (finger: PointerEvent) => {
    const { left, top } = canvas.getBoundingClientRect()
    const place = { x: finger.clientX - left, y: finger.clientY - top }
    if (points.length > 0 && Math.hypot(place.x - last.x, place.y - last.y) < step) return
    last = place
    const { x, y } = apply(inverse(board!.view), place)
    points.push(x, y)
  }
  const show = () => {
    if (!board) return
    layers = result(board, brush, points)
    board.paint(layers)
  }

  return followGesture(canvas, {
    isPrompt: true,
    start: ([finger]) => {
      board = getBoard()
      points = []
      if (board) add(finger)
      show()
    },
    move: ([finger]) => {
      if (!board) return
      // A quick finger is in many places between two pictures of the screen.
      const all = finger.getCoalescedEvents?.() ?? []
      for (const each of all.length > 0 ? all : [finger]) add(each)
      show()
    },
    end: () => {
      if (board && layers !== board.layers) board.change(layers)
      board = undefined
    },
  })
}

function result({ layers, view }: Board, brush: Brush, points: readonly number[]): readonly Layer[] {
  const width = brush.width / growthOf(view)
  if (brush.shape === 'eraser') return erased(layers, { points, width })
  const { shape, colour, isFilled } = brush
  const isFree = shape === 'free'
  if (!isFree && points.length < 4) return layers
  const ends = isFree ? points : [...points.slice(0, 2), ...points.slice(-2)]
  const isArea = shape === 'rectangle' || shape === 'circle'
  return [
    ...layers,
    drawn(ends, { id: nextId(layers), shape, colour, width, ...(isArea && isFilled && { isFilled }) }),
  ]
}
