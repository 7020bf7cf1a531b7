import { followGesture } from './gestures'

/** In pixels: whoever goes further beside the element takes the tap back. */
const slip = 24

/**
 * Each finger that leaves the element is one tap, however fast they follow: also of two that drum, and of one that
 * slips a little. What comes without a finger, from a keyboard or a screen reader, stays a click. Returns what ends that.
 */
export function followDrumming(element: HTMLElement, tap: () => void) {
  const isNear = ({ clientX: x, clientY: y }: PointerEvent) => {
    const { left, right, top, bottom } = element.getBoundingClientRect()
    return x > left - slip && x < right + slip && y > top - slip && y < bottom + slip
  }
  let down = 0
  return followGesture(element, {
    fingers: 'any',
    taps: true,
    fits: () => true,
    start(fingers) {
      if (fingers.length < down) tap()
      down = fingers.length
    },
    end(lifted) {
      down = 0
      if (lifted && isNear(lifted)) tap()
    },
  })
}
