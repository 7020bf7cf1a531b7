import { followGesture } from '@/platform/touch/gestures'
import { apply, growthOf, inverse, type Point } from '../../domain/edit/affine'
import { drawn, erased, nextId, type Shape } from '../../domain/edit/layers'
import type { Board } from './layer_view'

export interface Brush {
  readonly shape: Shape | 'eraser'
  readonly colour: string
  /** In pixels of the page. */
  readonly width: number
  /** Only for rectangles and circles. */
  readonly isFilled: boolean
}

/** In pixels: closer points tell nothing. */
const step = 2

/** Lets a finger draw on a canvas, or rub out. Returns what ends that. */
export function followBrush(canvas: HTMLElement, brush: Brush, getBoard: () => Board | undefined) {
  let board: Board | undefined
  /** The way of the finger in the picture: x and y in turn. */
  let points: number[] = []
  let last: Point | undefined
  const isEraser = brush.shape === 'eraser'

  const add = (finger: PointerEvent) => {
    const { left, top } = canvas.getBoundingClientRect()
    const place = { x: finger.clientX - left, y: finger.clientY - top }
    if (last && Math.hypot(place.x - last.x, place.y - last.y) < step) return
    if (isEraser) board!.paper.rub(last ?? place, place, brush.width)
    last = place
    const { x, y } = apply(inverse(board!.view), place)
    points.push(x, y)
  }
  const show = () => {
    const drawing = !isEraser && drawingOf(board!, brush, points)
    if (drawing) board!.paper.carry(drawing)
  }

  return followGesture(canvas, {
    isPrompt: true,
    start: ([finger]) => {
      board = getBoard()
      points = []
      last = undefined
      if (!board) return
      if (isEraser) board.paper.startRubbing(board.layers)
      else board.paper.lift(board.layers)
      add(finger)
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
      if (!board) return
      const { layers, view, finish } = board
      const drawing = drawingOf(board, brush, points)
      if (isEraser) finish(erased(layers, { points, width: brush.width / growthOf(view) }))
      else if (drawing) finish([...layers, drawing])
      board = undefined
    },
  })
}

function drawingOf({ layers, view }: Board, brush: Brush, points: readonly number[]) {
  const { shape, colour, isFilled } = brush
  if (shape === 'eraser') return undefined
  const isFree = shape === 'free'
  if (!isFree && points.length < 4) return undefined
  const ends = isFree ? points : [...points.slice(0, 2), ...points.slice(-2)]
  const isArea = shape === 'rectangle' || shape === 'circle'
  return drawn(ends, {
    id: nextId(layers),
    shape,
    colour,
    width: brush.width / growthOf(view),
    ...(isArea && isFilled && { isFilled }),
  })
}
