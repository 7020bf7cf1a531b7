import { after } from './timers'

/** In milliseconds and pixels: what phones take for one gesture. */
const interval = 300
const slop = 40
/** Whoever drums with a thumb goes on for a moment, whatever has opened under it. */
const drummingInterval = 1_000

type Press = Pick<MouseEvent, 'clientX' | 'clientY' | 'target' | 'timeStamp'>

let last: Press | undefined
let longest = interval
let isRest = false
let hasMoved = false

if (typeof document !== 'undefined') {
  const note = (event: MouseEvent) => {
    // The app itself presses what opens the phone's album: that has no finger.
    if (!event.isTrusted && !(event as PointerEvent).pointerType) return
    isRest = last !== undefined && event.timeStamp - last.timeStamp < longest && isSamePlace(event, last)
    if (!isRest) longest = interval
    last = event
    // Also the third tap of a hasty finger. A press of the keyboard goes where the focus is, whatever has moved.
    hasMoved &&= isRest && event.detail > 0
    if (!hasMoved) return
    event.preventDefault()
    event.stopImmediatePropagation()
  }
  const forget = () => {
    last = undefined
  }
  document.addEventListener('click', note, { capture: true })
  // Who has typed since the last press means the next one.
  document.addEventListener('input', forget, { capture: true })
}

/** A click by the keyboard has no place on the screen, so its target decides. */
const isSamePlace = (one: MouseEvent, other: Press) =>
  one.detail === 0
    ? one.target === other.target
    : Math.hypot(one.clientX - other.clientX, one.clientY - other.clientY) < slop

/** Notes one of many quick taps: not each of them is followed by a click. */
export function noteDrumming({ clientX, clientY, target }: PointerEvent) {
  last = { clientX, clientY, target, timeStamp: performance.now() }
  longest = drummingInterval
}

/**
 * Whether the press that is being handled is the rest of a double tap. To be asked by whatever the first tap may have
 * changed within a page: it was not meant.
 */
export const isRestOfDoubleTap = () => isRest

let cancelTap = () => {}

/** For a tap on what takes a double tap as well: it counts when no second one has followed. */
export function afterSingleTap(run: () => void) {
  cancelTap()
  if (!isRest) cancelTap = after(interval, run)
}

/** Something has opened or closed: what lies under the finger now is not what a double tap meant. */
export function swallowRestOfDoubleTap() {
  hasMoved = true
}
