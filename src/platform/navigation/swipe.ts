import { Trail } from '../page/trail'
import { followGesture } from '../touch/gestures'

export type SwipeDirection = 'left' | 'right'

export interface Swipe {
  /** Counts only fingers that land this close to the left edge. */
  from?: number | undefined
  /** Takes a finger that goes this way only. */
  to?: SwipeDirection
  /** Whether a finger that lands there can swipe. */
  accepts?: (finger: PointerEvent) => boolean
  /** A finger is down and may yet move: time to prepare what it will reveal. */
  ready?: () => void
  start?: () => void
  move?: (dx: number) => void
  /** Without a direction, the swipe was too short, too slow or broken off. */
  end: (direction?: SwipeDirection) => void
}

/** A long way, or a flick: `speed` in pixels a second. */
export function swipeDirection(dx: number, dy: number, speed: number): SwipeDirection | undefined {
  const isFlick = Math.abs(dx) >= 16 && Math.abs(speed) >= 600 && speed * dx > 0
  if (Math.abs(dx) < 1.5 * Math.abs(dy) || (Math.abs(dx) < 72 && !isFlick)) return undefined
  return dx > 0 ? 'right' : 'left'
}

/**
 * Follows one finger that moves sideways; returns what ends that. The element, and every vertical
 * scroller in it, needs `touch-action: pan-y`: else the browser takes the finger away.
 */
export function followSwipe(element: HTMLElement, swipe: Swipe) {
  let first: PointerEvent
  const trail = new Trail()
  let isMoving = false

  return followGesture(element, {
    edge: swipe.from,
    accepts: swipe.accepts ?? (() => true),
    fits: (dx, dy) => Math.abs(dx) >= 1.5 * Math.abs(dy) && (!swipe.to || dx > 0 === (swipe.to === 'right')),
    ready: finger => {
      first = finger
      trail.land(finger)
      swipe.ready?.()
    },
    start: () => {
      isMoving = true
      swipe.start?.()
    },
    move: ([finger]) => {
      trail.follow(finger)
      swipe.move?.(finger.clientX - first.clientX)
    },
    end: lifted => {
      const wasMoving = isMoving
      isMoving = false
      if (!lifted || !wasMoving) return swipe.end()
      const [dx, dy] = [lifted.clientX - first.clientX, lifted.clientY - first.clientY]
      swipe.end(swipeDirection(dx, dy, trail.speedAt(lifted).x))
    },
  })
}
