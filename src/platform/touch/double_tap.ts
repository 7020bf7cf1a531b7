import { after, afterHearing } from '../time/timers'

/** In milliseconds and pixels: what phones take for one gesture. */
const interval = 300
const slop = 40
/** In milliseconds: whoever taps fast and often goes on for a moment, whatever has opened under the thumb. */
const drummingInterval = 1_000

type Place = Pick<MouseEvent, 'clientX' | 'clientY'>

interface Press extends Place {
  readonly target: EventTarget | null
  readonly timeStamp: number
  /** When the page had done what was asked: on a busy phone, whoever taps again before that has not seen it. */
  shownAt: number
  /** The control that was pressed, and where it lay. */
  readonly control: Element
  readonly box: DOMRect
}

let last: Press | undefined
let longest = interval
let isRest = false
let hasMoved = false

if (typeof document !== 'undefined') {
  const note = (event: MouseEvent) => {
    // The app itself clicks on what opens the phone's album: no finger has done that.
    if (!event.isTrusted && !(event as PointerEvent).pointerType) return
    isRest = last !== undefined && event.timeStamp - last.timeStamp < longest && isSamePlace(event, last)
    if (!isRest) longest = interval
    // Holds for the third tap of a hasty finger, too. The keyboard presses what has the focus, whatever has moved.
    hasMoved &&= isHasty(event) && event.detail > 0
    last = pressOf(event, event.timeStamp)
    if (!hasMoved) return
    event.preventDefault()
    event.stopImmediatePropagation()
  }
  const forget = () => {
    last = undefined
  }
  document.addEventListener('click', note, { capture: true })
  // Whoever has typed since the last press means the next one.
  document.addEventListener('input', forget, { capture: true })
}

/** A click by the keyboard has no place on the screen, so its target decides. */
const isSamePlace = (one: MouseEvent, other: Press) =>
  one.detail === 0 ? one.target === other.target : isNear(one, other)

const isNear = (one: Place, other: Place) =>
  Math.hypot(one.clientX - other.clientX, one.clientY - other.clientY) < slop

function pressOf({ clientX, clientY, target }: MouseEvent, timeStamp: number): Press {
  const pressed = target as Element
  const control = pressed.closest('a, button, label, [role]') ?? pressed
  const box = control.getBoundingClientRect()
  const press = { clientX, clientY, target, timeStamp, shownAt: Number.POSITIVE_INFINITY, control, box }
  after(0, () => {
    press.shownAt = performance.now()
  })
  return press
}

/** Follows the last press too soon to mean what that has changed. */
const isHasty = (finger: MouseEvent) =>
  last !== undefined && finger.timeStamp - last.shownAt <= longest && isNear(finger, last)

/** Notes one of many quick taps: not each of them is followed by a click. */
export function noteDrumming(finger: PointerEvent) {
  last = pressOf(finger, performance.now())
  longest = drummingInterval
}

/**
 * Whether a finger that lands now is the rest of a double tap whose first tap was for something else: what that has
 * closed, opened or moved lets another thing come under the finger.
 */
export function isStray(finger: PointerEvent) {
  hasMoved = isHasty(finger) && (hasMoved || isGone(last!, finger))
  return hasMoved
}

function isGone({ control, box }: Press, { clientX: x, clientY: y, target }: PointerEvent) {
  // Where many quick taps go on and on, each is meant, though the next thing has taken the place of the last.
  if ([control, target as Element].every(each => each.closest('[data-drummed]'))) return false
  if (!control.isConnected || control.closest('[inert]')) return true
  const wasAimedAt = x >= box.left && x <= box.right && y >= box.top && y <= box.bottom
  return wasAimedAt && !control.contains(target as Element)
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
  if (!isRest) cancelTap = afterHearing(interval, run)
}

/** Something has opened or closed: what lies under the finger now is not what a double tap meant. */
export function swallowRestOfDoubleTap() {
  hasMoved = true
}
