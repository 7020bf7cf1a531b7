import { followGesture } from './gestures'
import { measure, type Point } from './pinch'

/** All places and ways are fractions of the element's size, so that they mean the same in its content. */
export interface Fingers {
  /** Whether one finger moves the content; otherwise it may swipe the page. Two fingers always move it. */
  canDrag: () => boolean
  start: () => void
  /** `middle` of all fingers, how far it has come, and how many times further apart they are. */
  move: (middle: Point, by: Point, growth: number) => void
  /** The last finger has left, at this speed a second. */
  end: (speed: Point) => void
}

const still: Point = { x: 0, y: 0 }
/** In milliseconds: the speed at the end is that of the last moment, which is so long. */
const memory = 80

/**
 * Follows one finger or two, a mouse and its wheel, on an element that the browser itself does not move:
 * `touch-action: none`. Returns what ends that.
 */
export function followFingers(element: HTMLElement, fingers: Fingers) {
  let box = element.getBoundingClientRect()
  let last = { middle: still, span: 1 }
  /** Where the middle of these fingers was, and when. */
  let trail: { middle: Point; time: number }[] = []

  const placeOf = ({ x, y }: Point): Point => ({
    x: (x - box.left) / box.width,
    y: (y - box.top) / box.height,
  })
  const since = (time: number) => trail.filter(step => time - step.time < memory)

  const stopFollowing = followGesture(element, {
    fingers: 'any',
    fits: fingers.canDrag,
    stopsScrolling: true,
    ready: finger => {
      box = element.getBoundingClientRect()
      last = measure([finger])
      trail = []
      fingers.start()
    },
    start: now => {
      // One finger is followed from where it landed.
      if (now[1] || trail.length > 0) last = measure(now)
      trail = []
    },
    move: now => {
      const next = measure(now)
      const [from, to] = [placeOf(last.middle), placeOf(next.middle)]
      const time = Math.max(...now.map(finger => finger!.timeStamp))
      trail = [...since(time), { middle: to, time }]
      fingers.move(to, { x: to.x - from.x, y: to.y - from.y }, next.span / last.span)
      last = next
    },
    end: lifted => {
      const [first] = lifted ? since(lifted.timeStamp) : []
      if (!lifted || !first) return fingers.end(still)
      const to = placeOf(last.middle)
      const seconds = Math.max(1, lifted.timeStamp - first.time) / 1000
      fingers.end({ x: (to.x - first.middle.x) / seconds, y: (to.y - first.middle.y) / seconds })
    },
  })

  const turn = (event: WheelEvent) => {
    event.preventDefault()
    box = element.getBoundingClientRect()
    fingers.start()
    fingers.move(placeOf({ x: event.clientX, y: event.clientY }), still, Math.exp(-event.deltaY / 300))
    fingers.end(still)
  }
  element.addEventListener('wheel', turn, { passive: false })
  return () => {
    stopFollowing()
    element.removeEventListener('wheel', turn)
  }
}
