import { after } from './timers'

/** In milliseconds and pixels: what phones take for one gesture. */
const interval = 300
const slop = 40

let last: MouseEvent | undefined
let isRest = false

if (typeof document !== 'undefined') {
  const note = (event: MouseEvent) => {
    isRest = last !== undefined && event.timeStamp - last.timeStamp < interval && isSamePlace(event, last)
    last = event
  }
  document.addEventListener('click', note, { capture: true })
}

/** A press of the keyboard has no place. */
const isSamePlace = (one: MouseEvent, other: MouseEvent) =>
  one.detail === 0
    ? one.target === other.target
    : Math.hypot(one.clientX - other.clientX, one.clientY - other.clientY) < slop

/**
 * Whether the press that is being handled is the rest of a double tap. To be asked by whatever may have come
 * under the finger through the first tap: it was not meant.
 */
export const isRestOfDoubleTap = () => isRest

let cancelTap = () => {}

/** For a tap on what takes a double tap as well: it counts when no second one has followed. */
export function afterSingleTap(run: () => void) {
  cancelTap()
  if (!isRest) cancelTap = after(interval, run)
}
