/*
 * Checks how `rejoinOnSchedule` ends for different series of answers: back, refused, given up or
 * abandoned. `run` plays a scripted series against a fake clock and reports the outcome with the
 * number of attempts. Randomness is pinned in each test, so the waits between attempts are the
 * same on every run.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { ApiException } from '@/core/network/api_exception'
import { LiveMediaException } from '../domain/live_media'
import { recoveryDeadline, rejoinDelays, rejoinOnSchedule } from './live_rejoin'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

/**
 * Factories rather than finished errors, so each attempt throws a fresh one.
 */
const answers = {
  lost: () => new ApiException({}),
  busy: () => new ApiException({ statusCode: 503 }),
  patience: () => new ApiException({ statusCode: 429 }),
  early: () => new ApiException({ statusCode: 409, code: 'live_media_not_ready' }),
  ended: () => new ApiException({ statusCode: 409, code: 'stream_ended' }),
  media: () => new LiveMediaException('no room'),
  strange: () => new TypeError('a fault of ours'),
}
/**
 * `good` lets the attempt succeed; `never` leaves it hanging without an answer.
 */
type Answer = keyof typeof answers | 'good' | 'never'

async function run(given: readonly Answer[], wantedFor = Number.POSITIVE_INFINITY) {
  let attempts = 0
  const begun = performance.now()
  const attempt = async () => {
    // The last answer repeats once the list is used up: with `lost` and `media`, the third and
    // later attempts get `media` too.
    const answer = given[Math.min(attempts++, given.length - 1)]!
    if (answer === 'never') await new Promise(() => {})
    if (answer !== 'good' && answer !== 'never') throw answers[answer]()
  }
  const end = rejoinOnSchedule(attempt, () => performance.now() - begun < wantedFor)
  // Goes one millisecond past the deadline, so that even a hanging attempt has been settled before
  // `end` is awaited.
  await vi.advanceTimersByTimeAsync(recoveryDeadline + 1)
  return { ...(await end), attempts }
}

// Each row gives the name, the answers, the expected outcome and number of attempts, and
// optionally for how many milliseconds the return is wanted; without that it is wanted throughout.
test.each<[string, readonly Answer[], string, number, number?]>([
  ['comes back with the first attempt that succeeds', ['lost', 'media', 'busy', 'good'], 'back', 4],
  ['asks again where patience is asked for', ['patience', 'early', 'good'], 'back', 3],
  ['takes a refusal for an answer', ['lost', 'ended'], 'refused', 2],
  ['does not repeat what is our own fault', ['strange'], 'gaveUp', 1],
  ['stops when nobody wants it any more', ['lost'], 'abandoned', 2, 3_500],
  ['hears nobody who has left meanwhile', ['never'], 'abandoned', 1, 10_000],
  ['waits no longer than the deadline for an attempt', ['never'], 'gaveUp', 1],
])('%s', async (_, given, outcome, attempts, wantedFor) => {
  vi.spyOn(Math, 'random').mockReturnValue(0.5)
  expect(await run(given, wantedFor)).toMatchObject({ outcome, attempts })
})

test('gives up with what happened last, and leaves no timer behind', async () => {
  vi.spyOn(Math, 'random').mockReturnValue(0)
  const { outcome, attempts, ...rest } = await run(['lost', 'media'])
  // One attempt is made for each delay, and the error that remains is from the last of them, not
  // the first `lost`.
  expect([outcome, attempts]).toEqual(['gaveUp', rejoinDelays().length])
  expect(rest).toEqual({ error: expect.any(LiveMediaException) })
  expect(vi.getTimerCount()).toBe(0)
})
