/*
 * Plays short scripts of finger moves to followDrumming and two followGesture listeners on one
 * fake element, and counts the calls that each of them makes. The expected numbers are taps and
 * holds; swipes must stay at 0 in each case.
 */
import { afterAll, afterEach, beforeEach, expect, test, vi } from 'vitest'

class Screen extends EventTarget {
  setPointerCapture() {}
  contains = () => true
  style = { setProperty() {}, removeProperty() {} }
  getBoundingClientRect = () => ({ left: 0, right: 48, top: 0, bottom: 48 })
}

const screen = new Screen()
// Comes before the imports below, so that modules which look for document while loading find it.
// As it is also the target, this one object hears the events for both.
vi.stubGlobal('document', screen)
const { followDrumming } = await import('./drumming')
const { followGesture } = await import('./gestures')
afterAll(() => void vi.unstubAllGlobals())
beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

/** `a20`: finger a is at 20 pixels now. `a`: it leaves from where it was. `...`: it rests for long. */
test.each<[string, string, number, number]>([
  ['one after the other', 'a20 a a20 a a20 a', 3, 0],
  ['two fingers that overlap', 'a10 b30 a a10 b b30 a b', 4, 0],
  ['a finger that slips', 'a20 a40 a60 a', 1, 0],
  ['a finger that goes away', 'a20 a40 a200 a', 0, 0],
  ['a finger that rests', 'a20 ... a', 0, 1],
  ['a finger that rests, and another one that taps', 'a10 b30 b ... a', 2, 0],
])('counts every tap: %s', (_, moves, counted, held) => {
  const [tap, hold, swipe] = [vi.fn(), vi.fn(), vi.fn()]
  const target = screen as unknown as HTMLElement
  const stops = [
    followDrumming(target, tap),
    followGesture(target, { holds: true, start: hold, end() {} }),
    followGesture(target, { fits: () => true, start: swipe, end() {} }),
  ]
  const down = new Map<string, number>()
  const send = (type: string, name: string, x: number) =>
    screen.dispatchEvent(
      Object.assign(new Event(`pointer${type}`), {
        ...{ pointerId: name.charCodeAt(0), isPrimary: [...down.keys()][0] === name, button: 0 },
        ...{ clientX: x, clientY: 24 },
      }),
    )
  // 'a20 a40 a' gives down at 20, move to 40 and up at 40; '...' has no name and lets 800 ms pass.
  for (const [, name, x] of moves.matchAll(/\.{3}|(\w)(\d*)/g)) {
    if (!name) vi.advanceTimersByTime(800)
    else if (x) {
      const type = down.has(name) ? 'move' : 'down'
      // Noted before sending, and removed only after the up event, so that the first finger down
      // is primary from its first event to its last.
      down.set(name, Number(x))
      send(type, name, Number(x))
    } else {
      send('up', name, down.get(name)!)
      down.delete(name)
    }
  }
  for (const stop of stops) stop()
  expect([tap, hold, swipe].map(each => each.mock.calls.length)).toEqual([counted, held, 0])
})
