import { type Fingers, followGesture } from './gestures'
import type { Point } from './pinch'

/** Where one finger or two are on an element. */
export type Held = readonly [Point, (Point | undefined)?]

interface Hands {
  /** The fingers take what lies there, or go on with it when one has come or gone. */
  readonly take: (places: Held) => void
  readonly carry: (places: Held) => void
  /** Follows every touch, also one that took nothing. `isMeant` is false when it was broken off. */
  readonly drop: (isMeant: boolean) => void
}

/** Lets one finger or two move, turn and scale what lies on an element. Returns what ends that. */
export function followHands(element: HTMLElement, { take, carry, drop }: Hands) {
  let landed: Held | undefined
  return followGesture(element, {
    fingers: 'any',
    fits: () => true,
    stopsScrolling: true,
    ready: finger => {
      landed = placesOn(element, [finger])
    },
    start: fingers => {
      const places = placesOn(element, fingers)
      // A single finger has moved a little before it counts, so it takes what lay where it has landed.
      take((!places[1] && landed) || places)
      landed = undefined
    },
    move: fingers => carry(placesOn(element, fingers)),
    end: lifted => {
      landed = undefined
      drop(lifted !== undefined)
    },
  })
}

export function placesOn(element: HTMLElement, fingers: Fingers): Held {
  const { left, top } = element.getBoundingClientRect()
  const [first, second] = fingers.map(finger => ({ x: finger!.clientX - left, y: finger!.clientY - top }))
  return [first!, second]
}

/** All elements at this place, the topmost first. */
export function foundAt(element: HTMLElement, { x, y }: Point) {
  const { left, top } = element.getBoundingClientRect()
  return document.elementsFromPoint(left + x, top + y)
}
