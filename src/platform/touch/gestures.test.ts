/*
 * Sends made-up pointer events through the real gesture code and checks which gesture gets a
 * finger, and which callbacks it hears. The stubbed `document` is also the element, and must exist
 * before the imports that listen on it. The later tests run on real timers: they block the thread
 * and send events that carry their own earlier times, as a busy page would hear them. All tests
 * share the state of the modules, so each lifts its fingers and stops its gestures.
 */
import { afterAll, expect, test, vi } from 'vitest'

class Screen extends EventTarget {
  isConnected = true
  style = { setProperty() {}, removeProperty() {} }
  /**
   * The stub lies around everything, so a gesture of two finds the first finger within its
   * element.
   */
  contains = () => true
  /**
   * Something is found for `[data-drummed]`, too, so no tap here is taken for a stray one, and the
   * missing box is never read.
   */
  closest = (): unknown => this
  getBoundingClientRect() {}
  setPointerCapture() {}
}

const screen = new Screen()
vi.stubGlobal('document', screen)
const { followGesture } = await import('./gestures')
const { afterSingleTap } = await import('./double_tap')
const { Trail } = await import('../page/trail')
afterAll(() => void vi.unstubAllGlobals())

const finger = (type: string, x: number, y: number, pointerId = 1) =>
  screen.dispatchEvent(
    Object.assign(new Event(`pointer${type}`), {
      isPrimary: pointerId === 1,
      pointerId,
      button: 0,
      clientX: x,
      clientY: y,
    }),
  )

// The last two columns are what is heard with `ready` and without. Only 50 to the right fits `dx >
// dy`; a gesture with `ready` hears `end` even if the finger never becomes its own.
test.each<[string, [number, number], string[], string[]]>([
  ['a tap', [0, 0], ['ready', 'end'], []],
  ['another way', [0, 50], ['ready', 'end'], []],
  ['its way', [50, 0], ['ready', 'start', 'end'], ['start', 'end']],
])('a gesture ends only if it has begun: %s', (_, [x, y], prepared, plain) => {
  const heard = ['ready', 'start', 'end'] as const
  const follow = (names: readonly (typeof heard)[number][]) => {
    const log: string[] = []
    const listeners = Object.fromEntries(names.map(name => [name, () => void log.push(name)]))
    const stop = followGesture(screen as unknown as HTMLElement, {
      fits: (dx, dy) => dx > dy,
      end() {},
      ...listeners,
    })
    finger('down', 100, 100)
    finger('move', 100 + x, 100 + y)
    finger('up', 100 + x, 100 + y)
    stop()
    return log
  }
  expect(follow(heard)).toEqual(prepared)
  expect(follow(['start', 'end'])).toEqual(plain)
})

test('what has left the page under a finger hears only that it was broken off', () => {
  const [move, end] = [vi.fn(), vi.fn()]
  const stop = followGesture(screen as unknown as HTMLElement, { fits: () => true, move, end })
  finger('down', 100, 100)
  finger('move', 150, 100)
  // From here on `move` is withheld, and `end` comes without the lifted finger, though it did
  // leave by itself.
  screen.isConnected = false
  finger('move', 200, 100)
  finger('up', 200, 100)
  stop()
  // The later tests use the same screen.
  screen.isConnected = true
  expect(move).toHaveBeenCalledTimes(1)
  expect(end.mock.calls).toEqual([[undefined]])
})

test('two fingers begin again only after both have left', () => {
  const start = vi.fn()
  const stop = followGesture(screen as unknown as HTMLElement, { fingers: 2, start, end() {} })
  const put = (id: number) => finger('down', 100, 100, id)
  const lift = (id: number) => finger('up', 100, 100, id)
  put(1)
  put(2)
  lift(2)
  // Finger 1 is still down, and the gesture counts as over for this touch, so the pair starts
  // nothing.
  put(2)
  expect(start).toHaveBeenCalledTimes(1)
  lift(2)
  lift(1)
  // A first finger that lands clears what was over.
  put(1)
  put(2)
  expect(start).toHaveBeenCalledTimes(2)
  lift(1)
  lift(2)
  stop()
})

/** What a finger did, with the milliseconds since it landed. */
const eventAt = (type: string, x: number, after: number, coalesced: Event[] = []) => {
  const event = new Event(type)
  const facts = {
    isPrimary: true,
    pointerId: 1,
    pointerType: 'touch',
    button: 0,
    detail: 1,
    clientX: x,
    clientY: 0,
    timeStamp: 1_000 + after,
  }
  // `timeStamp` has only a getter on an event, so assigning it would not do.
  for (const [key, value] of Object.entries({ ...facts, getCoalescedEvents: () => coalesced }))
    Object.defineProperty(event, key, { value })
  return event as PointerEvent
}

/**
 * One event that tells of all steps at once; its own place and time are those of the last.
 */
const all = (...steps: [x: number, after: number][]) => {
  const events = steps.map(([x, after]) => eventAt('pointermove', x, after))
  return eventAt('pointermove', ...steps.at(-1)!, events)
}

const patience = { timeout: 60_000 }
const beBusy = async (milliseconds: number) => {
  // Spinning keeps every timer from running, as a busy page does.
  for (const end = performance.now() + milliseconds; performance.now() < end; );
  // Timers that were due meanwhile come before what a finger did.
  await new Promise(resolve => setTimeout(resolve, 5))
}

/** Who gets the finger when the page is busy for longer than a finger needs to rest, and then hears all this at once. */
async function heardLate(events: Event[], isAfterTimers: boolean) {
  const heard: string[] = []
  const stops = ['held', 'moved'].map(what =>
    followGesture(screen as unknown as HTMLElement, {
      ...(what === 'held' ? { holds: true } : { fits: () => true }),
      start: () => void heard.push(what),
      end() {},
    }),
  )
  screen.dispatchEvent(eventAt('pointerdown', 0, 0))
  // By now the timer of the long press has run late, but it still listens for 100 ms more, so the
  // events below arrive before it decides.
  if (isAfterTimers) await beBusy(550)
  for (const event of events) screen.dispatchEvent(event)
  // With no further event, only that timer can tell that the finger rests.
  if (events.length === 0) await vi.waitFor(() => expect(heard).not.toEqual([]), patience)
  // Ends the touch where the events have not; a finger that has left already is ignored.
  screen.dispatchEvent(eventAt('pointerup', 0, 9_999))
  for (const stop of stops) stop()
  return heard
}

// A rest is due at 500 ms. The step to 20 pixels at 100 came before that, so the finger went. One
// at 90 pixels at 520 is beyond the 40 that a first step after a rest may span, so it went, too. 2
// pixels are mere trembling, and 20 at 510 follow a rest.
test.each<[string, string[], Event[]]>([
  ['a tap', [], [eventAt('pointerup', 0, 60)]],
  ['a finger that rested', ['held'], [eventAt('pointerup', 0, 510)]],
  ['one that still rests', ['held'], []],
  ['one that went at once', ['moved'], [all([20, 100], [40, 520]), eventAt('pointerup', 40, 530)]],
  ['one that went at once, of which only the last is told', ['moved'], [eventAt('pointermove', 90, 520)]],
  ['one that rested, and then went', ['held'], [all([2, 100], [20, 510]), eventAt('pointerup', 20, 530)]],
])('a busy page hears late of a finger, and takes it for what it was: %s', async (_, owners, events) => {
  for (const isAfterTimers of [false, true]) expect(await heardLate(events, isAfterTimers)).toEqual(owners)
})

test('a double tap is none of two single ones, though a busy page hears of the second one late', async () => {
  const run = vi.fn()
  const tap = (after: number) => {
    screen.dispatchEvent(eventAt('click', 0, after))
    afterSingleTap(run)
  }
  tap(20_000)
  await beBusy(350)
  // 350 ms have passed on the page, but the taps themselves lie 150 apart, less than the 300 of a
  // double tap: this one cancels the first and starts no wait of its own.
  tap(20_150)
  await new Promise(resolve => setTimeout(resolve, 350))
  expect(run).not.toHaveBeenCalled()
  // 850 ms after the last tap, this one stands alone.
  tap(21_000)
  await vi.waitFor(() => expect(run).toHaveBeenCalledTimes(1), patience)
})

test('a stroke that a busy page hears of at once is as fast as it was', () => {
  const trail = new Trail()
  trail.land(eventAt('pointerdown', 0, 0))
  trail.follow(all([20, 40], [50, 100], [80, 160]))
  // 80 pixels in 160 ms are 500 a second, and so are the last 30 in 60.
  expect(trail.speedAt(eventAt('pointerup', 80, 160)).x).toBe(500)
})
