/*
 * Puts `WatchedTime` through visits on a fake clock and checks what it reports. `watching()`
 * builds a scene whose `world` the tests change while `pass` moves the clock; what was sent lands
 * in `told`, what was put off in `later`. Each test begins a visit with `showIn` and finishes it
 * with `leave`, because every look sets the timer for the next until the visit ends.
 */
import fc from 'fast-check'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { collectReports } from '@/core/auth/testing'
import { ApiException } from '@/core/network/api_exception'
import { ScriptedLiveMedia } from '../../domain/scripted_live_media'
import { WatchedTime } from './watched_time'

let reports: string[]
beforeEach(() => {
  vi.useFakeTimers()
  reports = collectReports()
})
afterEach(() => void vi.useRealTimers())

const interval = 10_000

/** 25 pictures a second, while it moves. */
class Film extends ScriptedLiveMedia {
  /**
   * Undefined while the film stands still. A new film moves at once.
   */
  #since: number | undefined = performance.now()
  #before = 0
  isLost = false

  stop = () => {
    // Has to be read before `#since` is cleared, or the current run would be lost.
    this.#before = this.#moved
    this.#since = undefined
  }

  goOn = () => {
    // `??=` keeps a run that is under way: restarting it would drop the time since it began.
    this.#since ??= performance.now()
  }

  get #moved() {
    return this.#before + (this.#since === undefined ? 0 : performance.now() - this.#since)
  }

  override async countPictures() {
    // A second gives 1000 / 40 = 25. A film that never moved gives 0, which `WatchedTime` takes
    // for no sample, just like undefined.
    return this.isLost ? undefined : Math.ceil(this.#moved / 40)
  }
}

/** A stream, of which the member sees what the test lets them see. */
function watching() {
  const world = { media: new Film(), isSeen: true, isOnline: true }
  const told: [playedMs: number, isLast: boolean][] = []
  const later: number[] = []
  const time = new WatchedTime({
    interval,
    media: isShown => (isShown && world.isSeen ? world.media : undefined),
    async send(...words) {
      if (!world.isOnline) throw new ApiException({})
      told.push(words)
    },
    sendLater: playedMs => later.push(playedMs),
  })
  const leave = async () => {
    time.end()
    await vi.advanceTimersByTimeAsync(10)
    // A timer left here would mean that a look set a new one after the end.
    expect(vi.getTimerCount()).toBe(0)
  }
  return { world, told, later, time, leave, last: () => told.at(-1)?.[0] ?? 0 }
}

type Watching = ReturnType<typeof watching>
const pass = (seconds: number) => vi.advanceTimersByTimeAsync(seconds * 1000)

test.each<[string, (watching: Watching, hide: () => void) => void]>([
  ['frozen', ({ world }) => world.media.stop()],
  ['covered by a page', (_, hide) => hide()],
  ['hidden, or behind a call', ({ world }) => void (world.isSeen = false)],
  ['lost', ({ world }) => void (world.media.isLost = true)],
])('time counts while the picture moves, not while it is %s', async (_, becomes) => {
  const scene = watching()
  const hide = scene.time.showIn({})
  await pass(35)
  becomes(scene, hide)
  await pass(60)
  await scene.leave()
  // The look at 1 s only sets the start; those from 2 s to 35 s add a second each, which makes
  // about 34,000.
  expect(scene.last()).toBeGreaterThan(33_000)
  expect(scene.last()).toBeLessThanOrEqual(35_000)
})

test('the service hears at once that somebody watches, then once in each interval, and at the end', async () => {
  const { told, time, leave } = watching()
  time.showIn({})
  await pass(24.5)
  await leave()
  const near = (each: number) => Math.round(each / 1000)
  // The first look, at 1 s, tells 0; the next reports come at 11 s and 21 s. The last look is at
  // 24 s, so the end tells 23 s.
  expect(told.map(([playedMs, isLast]) => [near(playedMs), isLast])).toEqual([
    [0, false],
    [10, false],
    [20, false],
    [23, true],
  ])
})

test('another picture in the place of the first goes on with the same visit, wherever it is shown', async () => {
  const { world, time, leave, last } = watching()
  const hide = time.showIn({})
  await pass(10)
  time.showIn({})
  hide()
  world.media = new Film()
  await pass(10)
  await leave()
  expect(last()).toBeGreaterThan(16_000)
  expect(last()).toBeLessThanOrEqual(20_000)
})

test('a dead line loses nothing, and is noted, not shown', async () => {
  const { world, told, time, leave, last } = watching()
  time.showIn({})
  world.isOnline = false
  await pass(25)
  expect(told).toEqual([])
  // Tries come at 1, 11 and 21 s: after a failed one, too, the interval has to pass.
  expect(reports.length).toBeLessThanOrEqual(3)
  world.isOnline = true
  await pass(10)
  expect(last()).toBeGreaterThan(25_000)
  await leave()
})

test('who leaves on a dead line has watched all the same', async () => {
  const { world, later, time, leave } = watching()
  time.showIn({})
  await pass(15)
  world.isOnline = false
  time.sayLastWords()
  await pass(5)
  expect(later).toEqual([])
  await leave()
  // 14 s were counted by 15 s, and 5 more until the end. A precision of -3 allows a difference
  // under 500.
  expect(later).toEqual([expect.closeTo(19_000, -3)])
})

test('whatever comes between, the service hears of no more than was seen, and of nearly all', async () => {
  const turn = fc.record({
    isSeen: fc.boolean(),
    isMoving: fc.boolean(),
    isOnline: fc.boolean(),
    seconds: fc.integer({ min: 1, max: 40 }),
  })
  await fc.assert(
    fc.asyncProperty(fc.array(turn, { maxLength: 12 }), async turns => {
      const { world, told, time, leave, last } = watching()
      time.showIn({})
      let seen = 0
      for (const { isSeen, isMoving, isOnline, seconds } of turns) {
        Object.assign(world, { isSeen, isOnline })
        if (isMoving) world.media.goOn()
        else world.media.stop()
        await pass(seconds)
        if (isSeen && isMoving) seen += seconds * 1000
      }
      world.isOnline = true
      await leave()
      // Each turn may cut the second between two looks.
      expect(last()).toBeLessThanOrEqual(seen + turns.length * 1000)
      // One turn of 40 s, seen and moving, gives about 39,000, between 38,000 and 41,000: its
      // first look adds nothing.
      expect(last()).toBeGreaterThanOrEqual(seen - turns.length * 2000)
      expect(told.map(([playedMs]) => playedMs)).toEqual(
        told.map(([playedMs]) => playedMs).sort((a, b) => a - b),
      )
    }),
  )
})

test('who never saw it move has not watched', async () => {
  const { world, told, time, leave } = watching()
  time.showIn({})
  // Stopped before any time passes, so the count of pictures stays 0 and not even last words are
  // sent.
  world.media.stop()
  await pass(30)
  await leave()
  expect(told).toEqual([])
})
