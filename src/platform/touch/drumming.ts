import { noteDrumming } from './double_tap'
import { followGesture } from './gestures'

/** In pixels: whoever goes further beside the element takes the tap back. */
const slip = 24
/** In milliseconds: the click of a finger comes this soon after it has left. */
const clickTime = 400

/**
 * Each finger that leaves the element is one tap, however fast they follow: also of two that drum, of one beside
 * another that holds the phone, and of one that slips a little. What comes without a finger, from a keyboard or a screen
 * reader, stays a click. Returns what ends that.
 */
export function followDrumming(element: HTMLElement, tap: () => void) {
  const isNear = ({ clientX: x, clientY: y }: PointerEvent) => {
    const { left, right, top, bottom } = element.getBoundingClientRect()
    return x > left - slip && x < right + slip && y > top - slip && y < bottom + slip
  }
  let down = 0
  let countedAt = Number.NEGATIVE_INFINITY
  const count = (finger: PointerEvent) => {
    countedAt = performance.now()
    noteDrumming(finger)
    tap()
  }
  // The click of a quick tap may come when the next finger is down already, and then no gesture holds it back.
  const leaveNoClick = (event: MouseEvent) => {
    if (event.detail > 0 && event.timeStamp - countedAt < clickTime) event.stopPropagation()
  }
  element.addEventListener('click', leaveNoClick)
  const stop = followGesture(element, {
    fingers: 'any',
    taps: true,
    fits: () => true,
    start(fingers) {
      const here = fingers.filter(each => each && isNear(each)).length
      if (here < down) count(fingers[0])
      down = here
    },
    end(lifted) {
      down = 0
      if (lifted && isNear(lifted)) count(lifted)
    },
  })
  return () => {
    element.removeEventListener('click', leaveNoClick)
    stop()
  }
}
