/*
 * Drives `Interruptions` by a fake clock, which must also move `performance.now()`, since rests
 * are measured by it. The tests follow one kind through refusal, through a queue of news, and past
 * the end of the session.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { Interruptions } from './interruptions'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

const pass = (milliseconds: number) => vi.advanceTimersByTimeAsync(milliseconds)

// The rest runs from 0 to 10,000. `third` asks at 5,000 and takes the place of `second`, but does
// not prolong the rest: it is called at 10,000, not at 15,000.
test('what was refused leaves the member alone for a while, others of its kind come once then, and other kinds at once', async () => {
  const interruptions = new Interruptions()
  const [second, third] = [vi.fn(), vi.fn()]
  expect(interruptions.mayCome('call')).toBe(true)
  interruptions.leaveAlone('call')
  expect(interruptions.mayCome('call', second)).toBe(false)
  expect(interruptions.mayCome('warning')).toBe(true)
  await pass(5_000)
  expect(interruptions.mayCome('call', third)).toBe(false)
  await pass(4_999)
  expect(third).not.toHaveBeenCalled()
  await pass(1)
  expect([second, third].map(each => each.mock.calls.length)).toEqual([0, 1])
  expect(interruptions.mayCome('call')).toBe(true)
})

test.each([
  ['seen', true, 10_000],
  ['gone with its page, unseen', false, 0],
])(
  'one stands there, and when that was %s, all that has come since waits its turn',
  async (_, isSeen, waits) => {
    const interruptions = new Interruptions()
    const news = [1, 2, 3]
    const closes: ((isSeen: boolean) => void)[] = []
    // An empty list gives undefined, which ends the chain of turns without a timer.
    const open = () => (news.shift() ? new Promise<boolean>(close => closes.push(close)) : undefined)
    for (const _ of news) void interruptions.inTurn('warning', open)
    for (const shown of [1, 2, 3]) {
      expect(closes).toHaveLength(shown)
      closes.at(-1)!(isSeen)
      await pass(Math.max(0, waits - 1))
      // Seen, the next one opens only at 10,000, so 9,999 changes nothing; unseen, it is there at
      // once. After the third there is none left to open.
      expect(closes).toHaveLength(waits > 0 || shown === 3 ? shown : shown + 1)
      await pass(1)
    }
    await pass(60_000)
    expect([closes.length, vi.getTimerCount()]).toEqual([3, 0])
  },
)

test('nothing comes once the session is over', async () => {
  const interruptions = new Interruptions()
  const again = vi.fn()
  interruptions.leaveAlone('call')
  interruptions.mayCome('call', again)
  interruptions.dispose()
  await pass(60_000)
  expect(again).not.toHaveBeenCalled()
  // The rest has long run out by now, so only the disposal can refuse.
  expect(interruptions.mayCome('call')).toBe(false)
})
