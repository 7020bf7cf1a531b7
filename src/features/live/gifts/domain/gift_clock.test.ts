/*
 * Checks the clock against a pretended service whose time is a known distance ahead, with random
 * delays on the way there and back.
 */
import fc from 'fast-check'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { wait } from '@/platform/time/timers'
import { GiftClock } from './gift_clock'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

const delay = fc.integer({ min: 0, max: 900 })

test('tells the time of the service as well as the quickest answer does, also after the phone has slept', () =>
  fc.assert(
    fc.asyncProperty(
      fc.array(fc.tuple(delay, delay), { minLength: 3, maxLength: 3 }),
      fc.array(delay),
      fc.boolean(),
      async (ways, lateNews, hasSlept) => {
        const clock = new GiftClock()
        let ahead = 86_400_000
        const time = () => performance.now() + ahead
        const read = () => ({ serverTime: new Date(time()) })
        // Takes answers out of `left`, so it is given a copy: `ways` is needed again below.
        const ask = async (left: typeof ways) => {
          await clock.ask(async () => {
            const [there, back] = left.shift() ?? ways[0]!
            await wait(there)
            const answer = read()
            await wait(back)
            return answer
          })
          // `ask` returns after the first answer, while up to two more questions of at most 1,800
          // ms each go on behind it.
          await wait(10_000)
        }
        const run = ask([...ways])
        await vi.runAllTimersAsync()
        await run
        if (hasSlept) {
          // The service moves on by an hour that `performance.now()` did not count, as during
          // sleep.
          ahead += 3_600_000
          const again = ask([...ways])
          await vi.runAllTimersAsync()
          await again
        }
        for (const late of lateNews) clock.hear({ serverTime: new Date(time() - late) })
        // The error is at most half of the doubt that is left: with a quickest round trip of 400
        // ms, 200 and 3 to spare.
        const quickest = Math.min(...ways.map(([there, back]) => there + back))
        // Faked timers wait for a millisecond at least.
        expect(Math.abs(clock.now - time())).toBeLessThanOrEqual(Math.max(150, quickest) / 2 + 3)
      },
    ),
  ))
