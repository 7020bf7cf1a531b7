/*
 * Plays short scripts of two fingers against drumming, a long press and a swipe on the same
 * element, and counts who was called. One stub is both `document` and element, and it must be in
 * place before the imports, which hang their listeners on it. Fixed scripts pin down single cases;
 * random ones then check that the taps counted equal the fingers lifted. Time is faked, so pauses
 * cost nothing.
 */
import fc from 'fast-check'
import { afterAll, afterEach, beforeEach, expect, test, vi } from 'vitest'

class Screen extends EventTarget {
  isConnected = true
  setPointerCapture() {}
  /** The first finger may have landed anywhere. */
  contains = () => false
  style = { setProperty() {}, removeProperty() {} }
  /**
   * With the slip of 24 pixels, a finger counts as near while x is between -24 and 72: 60 still
   * taps, 200 does not.
   */
  getBoundingClientRect = () => ({ left: 0, right: 48, top: 0, bottom: 48 })
  /** What a press was for stays where it is. */
  closest = (what: string) =>
    what === '[inert]' ? null : Object.assign(new Screen(), { contains: () => true })
}

const screen = new Screen()
vi.stubGlobal('document', screen)
const { followDrumming } = await import('./drumming')
const { followGesture } = await import('./gestures')
afterAll(() => void vi.unstubAllGlobals())
beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

/**
 * `a20`: finger a is at 20 pixels now. `a`: it leaves from where it was. `-`: it rests for long. `!`: the browser makes a
 * click. `?`: the browser asks for a menu.
 */
function play(moves: string) {
  const [tap, hold, swipe, click] = [vi.fn(), vi.fn(), vi.fn(), vi.fn()]
  const target = screen as unknown as HTMLElement
  // Gestures on one element are asked in the order they were added. Drumming comes before the
  // swipe, which would fit a slipping finger as well; a rest passes it by, as it doesn't hold.
  const stops = [
    followDrumming(target, tap),
    followGesture(target, { holds: true, start: hold, end() {} }),
    followGesture(target, { fits: () => true, start: swipe, end() {} }),
  ]
  const down = new Map<string, number>()
  const happen = (type: string, more: object = {}) => {
    const event = new Event(type, { cancelable: true })
    // `timeStamp` can't be assigned on an event, and it must come from the same faked clock that
    // the code under test compares it with.
    for (const [key, value] of Object.entries({ timeStamp: performance.now(), ...more }))
      Object.defineProperty(event, key, { value })
    screen.dispatchEvent(event)
    return event
  }
  const point = (type: string, name: string) =>
    happen(`pointer${type}`, {
      ...{ pointerId: name.charCodeAt(0), isPrimary: [...down.keys()][0] === name, button: 0 },
      ...{ clientX: down.get(name), clientY: 24 },
    })
  for (const [move, name, x] of moves.matchAll(/[-!?]|(\w)(\d*)/g)) {
    // 800 ms are more than the 500 of a long press; 10 ms keep the click well within the 400 after
    // its finger.
    vi.advanceTimersByTime(move === '-' ? 800 : 10)
    // Whoever holds a click back stops its propagation, which `cancelBubble` tells: only a click
    // that got through is counted.
    if (move === '!' && !happen('click', { detail: 1 }).cancelBubble) click()
    else if (move === '?') happen('contextmenu', { pointerType: 'touch' })
    else if (name && x) {
      const type = down.has(name) ? 'move' : 'down'
      down.set(name, Number(x))
      point(type, name)
    } else if (name) {
      // The finger is forgotten only afterwards, for the event still needs its last place.
      point('up', name)
      down.delete(name)
    }
  }
  for (const stop of stops) stop()
  const [counted, ...others] = [tap, hold, swipe, click].map(each => each.mock.calls.length)
  return { counted, others }
}

test.each<[string, string, number, number]>([
  ['one after the other', 'a20 a ! a20 a a20 ! a !', 3, 0],
  ['two fingers that overlap', 'a10 b30 a a10 b b30 a b', 4, 0],
  ['two fingers that Chromium takes for one that rests', 'a10 b30 a b ? a10 ? a', 3, 0],
  ['a finger that slips', 'a20 a40 a60 a', 1, 0],
  ['a finger that goes away', 'a20 a40 a200 a', 0, 0],
  ['a finger that rests', 'a20 - a !', 0, 1],
  ['one beside a finger that holds the phone', 'a200 b30 b b30 b b30 a b', 3, 0],
  ['a finger that rests, and another one that taps', 'a10 b30 b - a', 2, 0],
])('counts every tap once: %s', (_, moves, counted, held) => {
  expect(play(moves)).toEqual({ counted, others: [held, 0, 0] })
})

test('however two fingers drum, and whatever the browser makes of it, each tap counts once', () => {
  const steps = fc.array(fc.constantFrom('a', 'b', 'a', 'b', '!', '?'), { maxLength: 40 })
  const drum = fc.property(steps, all => {
    const down = new Set<string>()
    let taps = 0
    // For a, !, b this plays `a20 b20 a b`: the click is dropped before any tap, and the two added
    // steps lift what is still down, which makes two taps.
    const moves = [...all, ...'ab'].map((step, i) => {
      // Before the first tap, the browser has nothing to make something of. In the end, both fingers leave.
      if ('!?'.includes(step)) return taps > 0 ? step : ''
      if (down.delete(step)) return ++taps && step
      if (i >= all.length) return ''
      down.add(step)
      return `${step}20`
    })
    expect(play(moves.join(' '))).toEqual({ counted: taps, others: [0, 0, 0] })
    // The modules remember the last finger from one run to the next; after a second, no click or
    // menu is taken for its own any more.
    vi.advanceTimersByTime(1_000)
  })
  fc.assert(drum, { numRuns: 500 })
})
