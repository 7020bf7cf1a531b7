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
  let spanAtStart: number | undefined
  let isOver = false // until every finger has left

  const measure = ({ touches: [a, b] }: TouchEvent) => ({
    middle: { x: (a!.clientX + b!.clientX) / 2, y: (a!.clientY + b!.clientY) / 2 },
    span: Math.max(1, Math.hypot(a!.clientX - b!.clientX, a!.clientY - b!.clientY)),
  })
  const finish = () => {
    if (spanAtStart === undefined) return
    spanAtStart = undefined
    isOver = true
    pinch.end()
  }
  const end = new AbortController()
  const on = (
    name: 'touchstart' | 'touchmove' | 'touchend' | 'touchcancel',
    heard: (event: TouchEvent) => void,
  ) => element.addEventListener(name, heard, { signal: end.signal, passive: false })

  on('touchstart', event => {
    const touches = [...event.touches]
    if (touches.length === event.changedTouches.length) isOver = false
    // A list that already scrolls under the first finger goes on scrolling: that can't be stopped.
    if (touches.length !== 2 || isOver || !event.cancelable) return
    if (!touches.every(touch => element.contains(touch.target as Node))) return
    event.preventDefault()
    const { middle, span } = measure(event)
    spanAtStart = span
    pinch.start(middle)
  })
  on('touchmove', event => {
    if (spanAtStart === undefined) return
    event.preventDefault()
    const { middle, span } = measure(event)
    pinch.move(middle, span / spanAtStart)
  })
  on('touchend', finish)
  on('touchcancel', finish)
  return () => end.abort()
}
