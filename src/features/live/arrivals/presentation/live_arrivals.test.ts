/*
 * Checks the queue of arrivals with fake timers: who is shown, in which order and for how long,
 * and what happens when the stream may not be seen.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { LiveArrival } from '../domain/live_arrival'
import { LiveArrivals } from './live_arrivals'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

/** Members by one letter; a capital one has Tavo+. */
const arrivalOf = (id: string): LiveArrival => ({
  streamId: 's',
  user: { id, displayName: id, isVerified: false, hasTavoPlus: id !== id.toLowerCase() },
  ...(id !== id.toLowerCase() && { effect: 'velvet' }),
})

// In "aBcDeFg", "a" is shown while B, c and D wait. Then e takes the place of c, F that of e, and
// g finds only members with Tavo+ and is dropped.
test.each([
  ['one after the other', 'abcd', 'abcd'],
  ['nobody twice in a row', 'aabab', 'ab'],
  ['of many, the last ones', 'abcdef', 'adef'],
  ['those with Tavo+ before others', 'aBcDeFg', 'aBDF'],
  ['of many with Tavo+, the last ones', 'aBCDEf', 'aCDE'],
])('%s', async (_, come, shown) => {
  const arrivals = new LiveArrivals()
  arrivals.allow(true)
  const seen: string[] = []
  for (const id of come) {
    arrivals.come(arrivalOf(id))
    if (arrivals.state && seen.at(-1) !== arrivals.state.user.id) seen.push(arrivals.state.user.id)
  }
  while (arrivals.state) {
    const { id } = arrivals.state.user
    // The stay and both ways: 1500 + 2 × 320 and 4000 + 2 × 450. One millisecond earlier, the same
    // member must still be there.
    const time = id === id.toLowerCase() ? 2140 : 4900
    vi.advanceTimersByTime(time - 1)
    expect(arrivals.state.user.id).toBe(id)
    vi.advanceTimersByTime(1)
    if (arrivals.state) seen.push((arrivals.state as LiveArrival).user.id)
  }
  expect(seen.join('')).toBe(shown)
})

test('they wait for the stream, and end with it', () => {
  const arrivals = new LiveArrivals()
  for (const id of 'ab') arrivals.come(arrivalOf(id))
  expect(arrivals.state).toBeUndefined()
  arrivals.allow(true)
  expect(arrivals.state?.user.id).toBe('a')
  // Closing drops "b" from the queue as well, so opening again shows nobody.
  arrivals.allow(false)
  arrivals.allow(true)
  vi.advanceTimersByTime(10_000)
  expect(arrivals.state).toBeUndefined()
})
