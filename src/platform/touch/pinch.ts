import { type Fingers, followGesture } from './gestures'

export interface Point {
  readonly x: number
  readonly y: number
}

export interface Pinch {
  start: (middle: Point) => void
  /** `scale`: how far apart the fingers are, compared with the start. */
  move: (middle: Point, scale: number) => void
  end: () => void
}

/** Follows two fingers on an element; returns what ends that. One finger does what it does anywhere. */
export function followPinch(element: HTMLElement, pinch: Pinch) {
  let spanAtStart = 1
  return followGesture(element, {
    fingers: 2,
    stopsScrolling: true,
    start: fingers => {
      const { middle, span } = measure(fingers)
      spanAtStart = span
      pinch.start(middle)
    },
    move: fingers => {
      const { middle, span } = measure(fingers)
      pinch.move(middle, span / spanAtStart)
    },
    end: pinch.end,
  })
}

/** The middle of one finger or two, and how far apart they are. */
export function measure([a, b = a]: Fingers) {
  return {
    middle: { x: (a.clientX + b.clientX) / 2, y: (a.clientY + b.clientY) / 2 },
    span: Math.max(1, Math.hypot(a.clientX - b.clientX, a.clientY - b.clientY)),
  }
}
