/*
 * Checks `FilmWorkers` with a fake `Worker` and a fake clock, so that minutes of waiting pass at
 * once. A test fills `moods`, and each job that is posted uses up the next one.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { FilmAnswer } from './film_jobs'
import { FilmWorkers } from './film_workers'

/** What each worker does with its job, in their order. */
let moods: ('works' | 'is slow' | 'is stuck')[]

class FakeWorker {
  onmessage = (_: { data: FilmAnswer }) => {}
  readonly #isEnded = new AbortController()
  postMessage() {
    // What was still to be told is dropped once the worker is terminated.
    const tell = (seconds: number, data: FilmAnswer) =>
      setTimeout(() => this.#isEnded.signal.aborted || this.onmessage({ data }), 1000 * seconds)
    // Taken when a job arrives, not when a worker is made: one that only stands ready uses up no
    // mood.
    const mood = moods.shift()
    // Tells of progress after 20, 40 and 60 seconds and is done after 80, so no silence lasts 30.
    if (mood === 'is slow') for (const progress of [0.2, 0.4, 0.6]) tell(100 * progress, { progress })
    if (mood !== 'is stuck') tell(mood === 'works' ? 1 : 80, { done: 7 })
  }
  terminate() {
    this.#isEnded.abort()
  }
}

beforeEach(() => {
  vi.useFakeTimers()
  vi.stubGlobal('Worker', FakeWorker)
})
afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

test.each<[string, typeof moods, unknown]>([
  ['takes as long as it needs while it moves', ['is slow'], 7],
  ['begins anew when it is stuck', ['is stuck', 'works'], 7],
  ['fails when it is stuck again', ['is stuck', 'is stuck', 'works'], 'notConverted: STUCK'],
])('work on a film %s', async (_, happens, outcome) => {
  moods = happens
  const workers = new FilmWorkers()
  const edit = { start: 0, end: 1, volume: 1 }
  const run = workers.run({ render: new Blob(), edit }, new AbortController().signal)
  // Caught before the clock moves, or the rejection would count as unhandled.
  const ended = run.catch(({ message }: Error) => message)
  // Enough for the longest case: 80 seconds of slow work, or two silences of 30.
  await vi.advanceTimersByTimeAsync(120_000)
  expect(await ended).toBe(outcome)
  workers.close()
})

test('whoever still works on films after they were put away gets an answer at once', async () => {
  moods = ['works', 'works']
  const workers = new FilmWorkers()
  const look = () => workers.run({ inspect: new Blob() }, new AbortController().signal)
  const first = look()
  await vi.advanceTimersByTimeAsync(1000)
  await first
  workers.close()
  const second = vi.fn()
  // Not awaited, since it can only settle when the clock moves on.
  void look().then(second)
  await vi.advanceTimersByTimeAsync(1000)
  expect(second).toHaveBeenCalledWith(7)
})
