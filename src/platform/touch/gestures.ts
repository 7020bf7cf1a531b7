import { stepsOf } from '../page/trail'
import { after, afterHearing } from '../time/timers'
import { isStray } from './double_tap'

/**
 * The one place that knows whose finger it is. Pull, swipes, pinches and whatever else follows fingers say here what
 * they would take, each for its element:
 *
 * 1. A finger is nobody's until it has moved a little. Then it goes to the innermost gesture that fits the way it
 *    went; who waits at the edge of the screen comes before. All others let go. One that rests instead goes to the
 *    innermost gesture that `holds`. All of this goes by when it happened: a busy page hears of it late, and at once.
 * 2. A second finger ends a gesture of one. Both go to the innermost gesture of two that is around both.
 * 3. What the browser takes, to scroll, is nobody's here. The `touch-action` of the element, and of every scroller in
 *    it, says what it may take; a gesture that `stopsScrolling` takes the finger from the browser as it goes.
 * 4. Who has let go gets nothing more of this touch: a pinch is over until both fingers have left.
 * 5. What has left the page under a finger hears only that it was broken off. By then its view may have gone, too: what
 *    `end` needs of other elements is held from the start.
 * 6. A finger that did not mean what it lands on presses nothing there, and moves no focus: what somebody else has
 *    just opened (`unasked`), what has come to light where something has just gone (`passing`), and whatever has come
 *    under the rest of a double tap. It may still go somewhere.
 *
 * A tap is no gesture: buttons hear of it as clicks. A finger that was somebody's leaves no click behind.
 *
 * After a quick stroke, Chromium takes the next tap for one that stops a page which still moves, and makes no click of
 * it, wherever it lands. The click comes from here, unless the tap has stopped what was under it: where the stroke was
 * ours or nobody's nothing has scrolled, and whoever taps beside a moving list means what is there.
 */
export interface Gesture {
  /** How many fingers it takes: one when absent. 'any': a second one may come and go. */
  readonly fingers?: 2 | 'any'
  /** Counts only a finger that lands this close to the left edge of the screen. */
  readonly edge?: number | undefined
  /** Whether a finger that lands now can become this gesture. */
  readonly accepts?: (finger: PointerEvent) => boolean
  /** Whether the gesture takes a finger that went this way. */
  readonly fits?: (dx: number, dy: number) => boolean
  /** Takes a finger as it lands, without a move: a pen must leave its mark from there. */
  readonly isPrompt?: boolean
  /** Takes a finger that rests where it has landed, and what a mouse or the keyboard asks for a menu with. */
  readonly holds?: boolean
  /**
   * Takes a finger also as it leaves without a move, and a second one wherever the first is: where a browser would make
   * no click of taps that overlap.
   */
  readonly taps?: boolean
  /** The browser may not scroll with a finger that this gesture has taken. `isPrompt` includes that. */
  readonly stopsScrolling?: boolean
  /** A first finger is down and may yet become this gesture, or not: `end` follows in any case. */
  readonly ready?: (finger: PointerEvent) => void
  /** The gesture has got its fingers, or others of them than before. */
  readonly start?: (fingers: Fingers) => void
  readonly move?: (fingers: Fingers) => void
  /**
   * Follows `ready` and `start`: what has not begun does not end. `lifted` is the last news of a finger that left by
   * itself; else the gesture was broken off.
   */
  readonly end: (lifted?: PointerEvent) => void
}

/** The latest news of each finger, the first one first. */
export type Fingers = readonly [PointerEvent, PointerEvent?]

interface Entry {
  readonly element: HTMLElement
  readonly gesture: Gesture
}

/** In pixels: less is a trembling finger. */
const slop = 8
/** In pixels: a finger that has rested is no further away when a browser first tells that it goes. */
const stride = 40
/** In milliseconds: how long a finger rests before that is a long press. */
const restTime = 500
/** In milliseconds: the click of a finger comes this soon after it has left. */
const clickTime = 400
/** In milliseconds: nobody can see sooner what has appeared, and mean to press it. */
const surprise = 500
/** In milliseconds: a finger that lands later has seen what is there, and may have waited for it. */
const onItsWay = 250
/** In milliseconds: so long Chromium may take a stroke for one that still moves the page. After the fastest it's two seconds. */
const swing = 3_000
/** In milliseconds: whatever has moved this short a time ago still does. A busy phone hears of it late. */
const frames = 200
/** In milliseconds: the browser's own click is there by then, unless it is very busy. */
const missingTime = 60
/** Only Chromium knows `pan-down`. */
const isChromium = globalThis.CSS?.supports('touch-action', 'pan-down')

const entries = new Map<EventTarget, Set<Entry>>()
const down = new Map<number, PointerEvent>()
let first: PointerEvent
/** The gestures that may yet get the finger: those at the edge of the screen first, then the innermost. */
let waiting: readonly Entry[] = []
let owner: Entry | undefined
/** Gestures of two that have ended while a finger is still down. */
const over = new Set<Entry>()
let stopResting = () => {}
/** From then on, the first finger has rested, unless it has gone somewhere. */
let restsAt = Number.POSITIVE_INFINITY
let heardRest = (_target?: Element) => false
/** Elements that somebody else has just opened, or moved, each with what stops its time. */
const surprises = new Map<Element, () => void>()
/** Those that were only moved. */
const movedOnes = new WeakSet<Element>()
/** Whether the finger did not mean what it has landed on. */
let isNobodys = false
/** A long press is being heard: its gesture says what the finger rests on. */
let isResting = false
/** When a finger last left that a gesture had taken. */
let leftAt = Number.NEGATIVE_INFINITY
/** When any finger left, and when the page heard of it. */
let liftedAt = Number.NEGATIVE_INFINITY
let heardAt = Number.NEGATIVE_INFINITY
/** When each scroller has moved last, and when any has. */
const movedAt = new WeakMap<EventTarget, number>()
let scrolledAt = Number.NEGATIVE_INFINITY
/** When a finger last left that had moved, and the page had not moved with it. */
let strokeAt = Number.NEGATIVE_INFINITY
/** This finger came soon after a stroke. */
let mayLackClick = false
let stopMissingClick = () => {}
/** The click of the last finger came from here: the browser's own would be a second one. */
let hasClicked = false

/** What a browser does with a finger that rests: it selects text and shows a menu of its own. */
const stillStyle = [
  ['user-select', 'none'],
  ['-webkit-user-select', 'none'],
  ['-webkit-touch-callout', 'none'],
] as const

/** Follows fingers on an element by the rules above; returns what ends that. */
export function followGesture(element: HTMLElement, gesture: Gesture) {
  const entry = { element, gesture }
  const here = entries.get(element) ?? new Set()
  entries.set(element, here.add(entry))
  const listening = new AbortController()
  if (gesture.stopsScrolling || gesture.isPrompt) {
    const take = (event: TouchEvent) => {
      if (event.cancelable && isTaking(entry, event.touches[0]!)) event.preventDefault()
    }
    const options = { passive: false, signal: listening.signal }
    // Two fingers are taken as they land: the browser would else scroll with them.
    const takeBoth = (event: TouchEvent) => event.touches.length > 1 && take(event)
    if (gesture.fingers) element.addEventListener('touchstart', takeBoth, options)
    element.addEventListener('touchmove', take, options)
  }
  if (gesture.holds) for (const [name, value] of stillStyle) element.style.setProperty(name, value)
  return () => {
    listening.abort()
    if (gesture.holds) for (const [name] of stillStyle) element.style.removeProperty(name)
    here.delete(entry)
    if (here.size === 0) entries.delete(element)
    if (owner !== entry && !waiting.includes(entry)) return
    waiting = waiting.filter(other => other !== entry)
    const hasBegun = owner === entry || gesture.ready
    if (owner === entry) owner = undefined
    if (hasBegun) gesture.end()
  }
}

/**
 * For the `ref` of whatever opens without the member: a call, an invitation, a notice. It takes no press in its first
 * half second, by finger or key: whoever was pressing something else did not mean it. `seen` follows.
 */
export function unasked(element: HTMLElement | null, seen?: () => void) {
  if (!element) return undefined
  surprises.get(element)?.()
  let stop = () => {}
  // Counted from the next frame, for a busy phone may paint the element much later.
  const frame = requestAnimationFrame(() => {
    stop = afterHearing(surprise, () => {
      end()
      seen?.()
    })
  })
  const stopTime = () => {
    cancelAnimationFrame(frame)
    stop()
  }
  surprises.set(element, stopTime)
  element.setAttribute('aria-disabled', 'true')
  const end = () => {
    stopTime()
    if (surprises.get(element) !== stopTime) return
    surprises.delete(element)
    element.removeAttribute('aria-disabled')
  }
  return end
}

/**
 * The same for what comes to lie elsewhere: with each move, the time begins anew. Keys and screen readers press what was
 * chosen, wherever that lies by now.
 */
export function moved(element: HTMLElement) {
  movedOnes.add(element)
  return unasked(element)
}

/**
 * The same for what also goes without the member, such as news: a finger that was on its way there does not mean what
 * comes to light. Unless they have closed it by hand, its place takes no press for a moment.
 */
export function passing(element: HTMLElement | null) {
  const end = unasked(element)
  return () => {
    end?.()
    const { left, top, width, height } = element!.getBoundingClientRect()
    if (down.size > 0 || performance.now() - heardAt < surprise) return
    const place = document.createElement('div')
    const box = { left: `${left}px`, top: `${top}px`, width: `${width}px`, height: `${height}px` }
    Object.assign(place.style, { position: 'fixed', zIndex: '1', ...box })
    document.body.append(place)
    afterHearing(onItsWay, () => place.remove())
  }
}

const isSurprise = ({ target }: Event, isOfFinger = true) =>
  [...surprises.keys()].some(each => each.contains(target as Element) && (isOfFinger || !movedOnes.has(each)))

/**
 * Hears on what a finger rests that nobody takes, and says whether that is of interest: then the finger leaves no click
 * behind, and `heard` is called once more, without a target, when it has left. Returns what ends that.
 */
export function followRestingFinger(heard: (target?: Element) => boolean) {
  heardRest = heard
  return () => {
    heardRest = () => false
  }
}

if (typeof document !== 'undefined') {
  const options = { capture: true }
  document.addEventListener('pointerdown', land, options)
  document.addEventListener('pointermove', move, options)
  document.addEventListener('pointerup', leave, options)
  document.addEventListener('pointercancel', leave, options)
  document.addEventListener('click', leaveNoClick, options)
  const note = ({ target, timeStamp }: Event) => {
    movedAt.set(target!, timeStamp)
    scrolledAt = timeStamp
  }
  if (isChromium) document.addEventListener('scroll', note, { capture: true, passive: true })
  document.addEventListener('contextmenu', askForMenu, options)
  // A browser would carry pictures and links away with a finger that rests.
  document.addEventListener('dragstart', event => holderOf(event) && event.preventDefault(), options)
}

const entriesAround = (event: Event) =>
  event.composedPath().flatMap(element => [...(entries.get(element) ?? [])])
const holderOf = (event: Event) => entriesAround(event).find(({ gesture }) => gesture.holds)

function land(event: PointerEvent) {
  if (event.button !== 0) return
  const around = entriesAround(event)
  if (event.isPrimary) {
    // The end of an earlier touch can get lost with its target.
    down.clear()
    giveTo(undefined)
    over.clear()
    isNobodys = isSurprise(event) || isStray(event)
    if (isNobodys) {
      event.preventDefault()
      event.stopImmediatePropagation()
    }
    const isAfterStroke = event.timeStamp - strokeAt < swing || isBesideScrolling(event)
    mayLackClick = isChromium && event.pointerType === 'touch' && isAfterStroke
    leftAt = Number.NEGATIVE_INFINITY
    hasClicked = false
    first = event
    down.set(event.pointerId, event)
    const able = around.filter(({ gesture: { fingers, edge, accepts } }) => {
      const isWithin = edge === undefined || event.clientX <= edge
      return fingers !== 2 && isWithin && accepts?.(event) !== false
    })
    const atEdge = able.filter(({ gesture }) => gesture.edge !== undefined)
    waiting = [...atEdge, ...able.filter(entry => !atEdge.includes(entry))]
    for (const { gesture } of waiting) gesture.ready?.(event)
    if (waiting[0]?.gesture.isPrompt && !isNobodys) return take(waiting[0], event)
    restsAt = event.timeStamp + restTime
    stopResting = afterHearing(restTime, rest)
  } else if (down.size === 1) {
    // Beside a finger that scrolls, or two that are busy, one more means nothing.
    down.set(event.pointerId, event)
    giveTo(
      around.find(entry => {
        const { element, gesture } = entry
        const isAround = gesture.fingers && element.contains(first.target as Node | null)
        return gesture.taps || (isAround && !over.has(entry))
      }),
    )
  }
}

function isBesideScrolling(event: PointerEvent) {
  const isMoving = (at = Number.NEGATIVE_INFINITY) => event.timeStamp - at < frames
  return isMoving(scrolledAt) && !event.composedPath().some(each => isMoving(movedAt.get(each)))
}

function move(event: PointerEvent) {
  if (!down.has(event.pointerId)) return
  if (hasRested(event)) rest()
  down.set(event.pointerId, event)
  if (waiting.length > 0) {
    if (isNear(event)) return
    take(favourite(event), event)
  }
  if (owner && isThere(owner)) owner.gesture.move?.(fingers())
}

function take(next: Entry | undefined, finger: PointerEvent) {
  next?.element.setPointerCapture(finger.pointerId)
  giveTo(next)
}

function rest() {
  restsAt = Number.POSITIVE_INFINITY
  const next = waiting.find(entry => isThere(entry) && entry.gesture.holds)
  if (next) return giveTo(next)
  const latest = down.get(first.pointerId)
  if (first.pointerType === 'mouse' || !latest || !isNear(latest)) return
  isResting = heardRest(first.target as Element)
}

/** Phones may ask earlier than we do: each lets people choose how long a finger rests. */
function askForMenu(event: MouseEvent) {
  const holder = holderOf(event)
  if (!holder) return
  event.preventDefault()
  // Chromium takes two quick taps for a finger that rests.
  const { pointerType, timeStamp } = event as PointerEvent
  if (pointerType === 'touch' && timeStamp - liftedAt < clickTime) return
  if (down.size > 0) return rest()
  holder.gesture.start?.([event as PointerEvent])
  holder.gesture.end()
}

function leaveNoClick(event: MouseEvent) {
  // The click of a key has no finger, and `detail` 0.
  const isOfFinger = event.detail > 0
  if (isOfFinger) stopMissingClick()
  const isSecond = hasClicked && event.isTrusted
  const isLeft = isNobodys || isSecond || event.timeStamp - leftAt <= clickTime
  // A surprise may also have come after the finger has landed.
  if (!(isOfFinger && isLeft) && !isSurprise(event, isOfFinger)) return
  event.preventDefault()
  event.stopImmediatePropagation()
}

function click(event: PointerEvent) {
  const target = event.target as HTMLElement
  if (!target.isConnected) return
  hasClicked = true
  target.closest<HTMLElement>('input, textarea')?.focus()
  const { clientX, clientY, pointerId, pointerType } = event
  const place = { clientX, clientY, pointerId, pointerType }
  const kind = { bubbles: true, cancelable: true, composed: true, detail: 1 }
  target.dispatchEvent(new PointerEvent('click', { ...kind, ...place }))
}

function leave(event: PointerEvent) {
  if (!down.has(event.pointerId)) return
  if (event.type === 'pointerup' && hasRested(event)) rest()
  const isPress = event.type === 'pointerup' && !isNobodys
  const tapped = isPress && waiting.find(entry => isThere(entry) && entry.gesture.taps)
  if (tapped) giveTo(tapped)
  down.delete(event.pointerId)
  liftedAt = event.timeStamp
  heardAt = performance.now()
  strokeAt = owner || (event.type === 'pointerup' && !isNear(event)) ? liftedAt : Number.NEGATIVE_INFINITY
  if (owner || isResting) leftAt = event.timeStamp
  else if (mayLackClick && isPress && isTap(event)) stopMissingClick = after(missingTime, () => click(event))
  if (isResting) heardRest()
  isResting = false
  if (owner?.gesture.fingers === 'any' && down.size > 0) owner.gesture.start?.(fingers())
  else giveTo(undefined, event.type === 'pointerup' ? event : undefined)
}

/** Gives the finger to one gesture; all others let go of it. */
function giveTo(next: Entry | undefined, lifted?: PointerEvent) {
  const begun = owner ? [owner] : waiting.filter(({ gesture }) => gesture.ready)
  stopResting()
  restsAt = Number.POSITIVE_INFINITY
  waiting = []
  if (owner?.gesture.fingers === 2) over.add(owner)
  owner = next
  for (const entry of begun) if (entry !== next) entry.gesture.end(isThere(entry) ? lifted : undefined)
  next?.gesture.start?.(fingers())
}

/** The gesture that takes a finger which has come here. */
const favourite = ({ clientX, clientY }: Pick<PointerEvent, 'clientX' | 'clientY'>) =>
  waiting.find(
    entry => isThere(entry) && entry.gesture.fits?.(clientX - first.clientX, clientY - first.clientY),
  )

const isThere = ({ element }: Entry) => element.isConnected

/** The finger has not left the place where the first one has landed. */
const isNear = ({ clientX, clientY }: PointerEvent, distance = slop) =>
  Math.hypot(clientX - first.clientX, clientY - first.clientY) <= distance

/**
 * The page was too busy to hear a finger rest before it went on, or left. Firefox and older iPhones then tell only
 * where it is by now: who is further away than the first step from a rest leads was on their way before.
 */
function hasRested(event: PointerEvent) {
  if (event.timeStamp < restsAt) return false
  const away = stepsOf(event).find(step => !isNear(step))
  return !away || (away.timeStamp >= restsAt && isNear(away, stride))
}

const isTap = (event: PointerEvent) =>
  down.size === 0 && event.timeStamp - first.timeStamp < restTime && isNear(event)

const isTaking = (entry: Entry, touch: Touch) => entry === (owner ?? favourite(touch))

const fingers = () => [...down.values()] as unknown as Fingers
