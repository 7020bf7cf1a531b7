import type { Point } from './pinch'

/** All places and ways are fractions of the element's size, so that they mean the same in its content. */
export interface Fingers {
  start: () => void
  /** `middle` of all fingers, how far it has come, and how many times further apart they are. */
  move: (middle: Point, by: Point, growth: number) => void
  /** The last finger has left, at this speed a second. */
  end: (speed: Point) => void
}

const still: Point = { x: 0, y: 0 }
/** The speed at the end is that of the last so many milliseconds. */
const memory = 80

/**
 * Follows one finger or two, a mouse and its wheel, on an element that the browser itself does not move:
 * `touch-action: none`. Returns what ends that.
 */
export function followFingers(element: HTMLElement, fingers: Fingers) {
  const down = new Map<number, Point>()
  let box = element.getBoundingClientRect()
  let last = { middle: still, span: 1 }
  /** Of the same fingers: where their middle was, and when. */
  let trail: { middle: Point; time: number }[] = []

  const placeOf = ({ clientX, clientY }: MouseEvent): Point => ({
    x: (clientX - box.left) / box.width,
    y: (clientY - box.top) / box.height,
  })
  const measure = () => {
    const [a, b = a] = [...down.values()] as [Point, Point?]
    const span = Math.hypot((a.x - b.x) * box.width, (a.y - b.y) * box.height)
    return { middle: { x: (a.x + b.x) / 2, y: (a.y + b.y) / 2 }, span: Math.max(1, span) }
  }
  const regrip = () => {
    last = measure()
    trail = []
  }
  const recent = ({ timeStamp }: Event) => trail.filter(({ time }) => timeStamp - time < memory)
  const end = new AbortController()
  const on = <E extends keyof HTMLElementEventMap>(name: E, heard: (event: HTMLElementEventMap[E]) => void) =>
    element.addEventListener(name, heard, { signal: end.signal, passive: false })

  on('pointerdown', event => {
    if (down.size === 2 || event.button !== 0) return
    element.setPointerCapture(event.pointerId)
    if (down.size === 0) {
      box = element.getBoundingClientRect()
      fingers.start()
    }
    down.set(event.pointerId, placeOf(event))
    regrip()
  })
  on('pointermove', event => {
    if (!down.has(event.pointerId)) return
    down.set(event.pointerId, placeOf(event))
    const now = measure()
    const by = { x: now.middle.x - last.middle.x, y: now.middle.y - last.middle.y }
    trail = [...recent(event), { middle: now.middle, time: event.timeStamp }]
    fingers.move(now.middle, by, now.span / last.span)
    last = now
  })
  const lift = (event: PointerEvent) => {
    if (!down.delete(event.pointerId)) return
    if (down.size > 0) return regrip()
    const [{ middle, time } = { middle: last.middle, time: 0 }] = recent(event)
    const seconds = Math.max(1, event.timeStamp - time) / 1000
    fingers.end({ x: (last.middle.x - middle.x) / seconds, y: (last.middle.y - middle.y) / seconds })
  }
  on('pointerup', lift)
  on('pointercancel', lift)
  // A swipe further up may take the finger over.
  on('lostpointercapture', lift)
  on('wheel', event => {
    event.preventDefault()
    box = element.getBoundingClientRect()
    fingers.start()
    fingers.move(placeOf(event), still, Math.exp(-event.deltaY / 300))
    fingers.end(still)
  })
  return () => end.abort()
}
