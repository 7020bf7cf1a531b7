import { type Fingers, followGesture } from '@/platform/touch/gestures'
import { followHands, type Held, placesOn } from '@/platform/touch/hands'
import { type Affine, apply, heldBy, inTurn, move, type Point } from '../../domain/edit/affine'
import { carried, type Layer, placeIn, withLayer } from '../../domain/edit/layers'
import { layerAt } from './layer_painter'
import type { Board } from './layer_view'

interface Hold {
  readonly board: Board
  /** The layer before the gesture. */
  readonly first: Layer
  /** The layer when the present fingers took it, and where they were then. */
  readonly layer: Layer
  readonly from: Held
  readonly now: Layer
  /** From the fingers to what they hold, when it lies elsewhere: it turns and grows where it is. */
  readonly way: Point
}

const none: Point = { x: 0, y: 0 }

/** Lets fingers move, turn and scale what lies on a canvas. Returns what ends that. */
export function followLayers(canvas: HTMLElement, getBoard: () => Board | undefined) {
  let hold: Hold | undefined
  return followHands(canvas, {
    take: from => {
      hold = hold ? { ...hold, layer: hold.now, from } : take(getBoard(), from)
      if (hold) canvas.dataset.held = ''
    },
    carry: places => {
      hold = carry(canvas, hold, places)
    },
    drop: () => {
      drop(canvas, hold)
      hold = undefined
    },
  })
}

/** Lets a finger on a handle turn and scale what is selected, around its middle. Returns what ends that. */
export function followHandle(handle: HTMLElement, canvas: HTMLElement, getBoard: () => Board | undefined) {
  let hold: Hold | undefined
  // As if another finger held the middle.
  const places = (fingers: Fingers): Held => [hold!.from[0], placesOn(canvas, fingers)[0]]
  return followGesture(handle, {
    isPrompt: true,
    start: fingers => {
      const board = getBoard()
      const layer = board?.selected
      if (!board || !layer) return
      const middle = middleOf(layer, board.view)
      board.paper.lift(board.layers, layer)
      const from: Held = [middle, placesOn(canvas, fingers)[0]]
      hold = { board, first: layer, layer, now: layer, from, way: none }
      canvas.dataset.held = ''
    },
    move: fingers => {
      if (hold) hold = carry(canvas, hold, places(fingers))
    },
    end: () => {
      drop(canvas, hold)
      hold = undefined
    },
  })
}

const middleOf = (layer: Layer, view: Affine) => apply(placeIn(view, layer), none)

/** Two fingers mean what is between them or, wherever they are, what is selected. */
function take(board: Board | undefined, from: Held): Hold | undefined {
  if (!board) return undefined
  const [a, b] = from
  const middle = b ? { x: (a.x + b.x) / 2, y: (a.y + b.y) / 2 } : a
  const found = layerAt(board.layers, board.view, middle)
  const layer = found ?? (b && board.selected)
  if (!layer) return undefined
  board.paper.lift(board.layers, layer)
  const { x, y } = middleOf(layer, board.view)
  const way = found ? none : { x: x - middle.x, y: y - middle.y }
  return { board, first: layer, layer, now: layer, from, way }
}

function carry(canvas: HTMLElement, hold: Hold | undefined, to: Held): Hold | undefined {
  if (!hold) return undefined
  const { board, layer, from, way } = hold
  const change = inTurn(move(-way.x, -way.y), heldBy(from, to), move(way.x, way.y))
  const free = carried(layer, board.view, change)
  // Out of the picture, no finger would find it again.
  const { x, y } = middleOf(free, board.view)
  const back = (place: number, length: number) => Math.max(0, Math.min(length, place)) - place
  const now = carried(free, board.view, move(back(x, canvas.clientWidth), back(y, canvas.clientHeight)))
  board.paper.carry(now)
  return { ...hold, now }
}

function drop(canvas: HTMLElement, hold: Hold | undefined) {
  delete canvas.dataset.held
  if (!hold || hold.now === hold.first) return
  hold.board.finish(withLayer(hold.board.layers, hold.now))
  hold.board.select(hold.now.id)
}
