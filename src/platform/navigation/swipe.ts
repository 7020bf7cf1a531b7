export type SwipeDirection = 'left' | 'right'

export interface Swipe {
  /** Counts only fingers that land this close to the left edge. */
  from?: number
  /** A finger is down and may yet move: time to prepare what it will reveal. */
  ready?: () => void
  start?: () => void
  move?: (dx: number) => void
  /** Without a direction it was too short, too slow or broken off. */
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
  const fingers = new Set<number>()
  let first: PointerEvent | undefined
  let trail: PointerEvent[] = []
  let isMoving = false

  const finish = (direction?: SwipeDirection) => {
    if (!first) return
    first = undefined
    isMoving = false
    swipe.end(direction)
  }
  const end = new AbortController()
  const on = (
    name: 'pointerdown' | 'pointermove' | 'pointerup' | 'pointercancel',
    heard: (event: PointerEvent) => void,
  ) => element.addEventListener(name, heard, { signal: end.signal })

  on('pointerdown', event => {
    if (event.isPrimary) fingers.clear() // the end of an earlier touch can get lost with its target
    fingers.add(event.pointerId)
    finish()
    if (fingers.size > 1) return
    if (event.clientX > (swipe.from ?? Number.POSITIVE_INFINITY)) return
    first = event
    trail = [event]
    swipe.ready?.()
  })
  on('pointermove', event => {
    if (!first) return
    const dx = event.clientX - first.clientX
    const dy = event.clientY - first.clientY
    if (!isMoving && Math.hypot(dx, dy) > 8) {
      if (Math.abs(dx) < 1.5 * Math.abs(dy)) return finish()
      isMoving = true
      element.setPointerCapture(event.pointerId)
      swipe.start?.()
    }
    trail = [...trail.filter(each => event.timeStamp - each.timeStamp < 100), event]
    if (isMoving) swipe.move?.(dx)
  })
  on('pointerup', event => {
    fingers.delete(event.pointerId)
    if (!first) return
    const dx = event.clientX - first.clientX
    const dy = event.clientY - first.clientY
    const [recent] = trail as [PointerEvent]
    const speed = (event.clientX - recent.clientX) / Math.max(1, event.timeStamp - recent.timeStamp)
    finish(isMoving ? swipeDirection(dx, dy, speed * 1000) : undefined)
  })
  on('pointercancel', event => {
    fingers.delete(event.pointerId)
    finish()
  })
  return () => end.abort()
}
