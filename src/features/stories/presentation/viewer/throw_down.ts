import { type RefObject, useEffect, useEffectEvent } from 'react'
import { Trail } from '@/platform/page/trail'
import { followGesture } from '@/platform/touch/gestures'

/** `speed` downwards, in pixels a second. */
export const isThrownDown = (dx: number, dy: number, speed: number) => dy > Math.abs(dx) && speed > 300

/** For a finger thrown down anywhere on the element. One that lands in a field moves the caret there. */
export function useThrowDown(element: RefObject<HTMLElement | null>, onThrown: () => void) {
  const thrown = useEffectEvent(onThrown)
  useEffect(() => {
    const trail = new Trail()
    let landed: PointerEvent
    let isOurs = false
    return followGesture(element.current!, {
      stopsScrolling: true,
      accepts: ({ target }) => !(target instanceof HTMLInputElement),
      fits: (dx, dy) => dy > Math.abs(dx),
      ready: finger => {
        landed = finger
        isOurs = false
        trail.land(finger)
      },
      start: () => {
        isOurs = true
      },
      move: ([finger]) => trail.follow(finger),
      end: lifted => {
        if (!isOurs || !lifted) return
        const [dx, dy] = [lifted.clientX - landed.clientX, lifted.clientY - landed.clientY]
        if (isThrownDown(dx, dy, trail.speedAt(lifted).y)) thrown()
      },
    })
  }, [element])
}
