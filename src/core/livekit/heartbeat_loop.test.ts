/*
 * Checks the rhythm and the replacement of heartbeats against a fake clock. Each beat hangs until
 * the test answers it, so the steps decide when an answer comes, when time passes and when a start
 * or stop cuts in. One log of beats and callbacks is compared at the end.
 */
import fc from 'fast-check'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { HeartbeatLoop } from './heartbeat_loop'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

/** Each beat waits for its answer. */
function setUp() {
  const loop = new HeartbeatLoop<string>()
  const log: string[] = []
  let answer: ((answer: string | undefined | Error) => void) | undefined
  return {
    log,
    get isBeating() {
      return answer !== undefined
    },
    start(name: string, immediately = false) {
      loop.start({
        interval: 10_000,
        immediately,
        beat: () =>
          new Promise((resolve, reject) => {
            expect(answer, 'one beat at a time').toBeUndefined()
            log.push(`${name} beats`)
            answer = result => (result instanceof Error ? reject(result) : resolve(result))
          }),
        onResult: result => log.push(`${name} hears ${result}`),
        onError: error => log.push(`${name} fails: ${(error as Error).message}`),
      })
    },
    stop: () => loop.stop(),
    async answer(result?: string | Error) {
      const give = answer
      // Cleared before the answer is given, since the next beat may begin within the advance by 0
      // and expects no open one.
      answer = undefined
      give?.(result)
      await vi.advanceTimersByTimeAsync(0)
    },
    pass: (seconds: number) => vi.advanceTimersByTimeAsync(seconds * 1_000),
  }
}

type Phone = ReturnType<typeof setUp>

// In the first case the beat at 10 s stays open for 25 s without a second one. Each answer, error
// or empty answer then starts a new wait of 10 s, and the last 9 s are too few for a fourth beat.
test.each<[string, ((phone: Phone) => unknown)[], string[]]>([
  [
    'the next beat comes an interval after the last answer, whatever that was',
    [
      phone => phone.start('a'),
      phone => phone.pass(9),
      phone => phone.pass(1),
      phone => phone.pass(25),
      phone => phone.answer('yes'),
      phone => phone.pass(10),
      phone => phone.answer(new Error('no line')),
      phone => phone.pass(10),
      phone => phone.answer(),
      phone => phone.pass(9),
    ],
    ['a beats', 'a hears yes', 'a beats', 'a fails: no line', 'a beats'],
  ],
  [
    'who takes over waits for the beat under way, and then does not wait',
    [
      phone => phone.start('a', true),
      phone => phone.pass(0),
      phone => phone.start('b', true),
      phone => phone.pass(60),
      phone => phone.answer('late'),
    ],
    ['a beats', 'b beats'],
  ],
  [
    'nothing is heard after the end',
    [
      phone => phone.start('a', true),
      phone => phone.pass(0),
      phone => phone.stop(),
      phone => phone.answer(new Error('late')),
      phone => phone.pass(60),
    ],
    ['a beats'],
  ],
])('%s', async (_, happenings, log) => {
  const phone = setUp()
  for (const happens of happenings) await happens(phone)
  expect(phone.log).toEqual(log)
})

test('whatever happened before, the latest one beats alone, and nothing is left after the end', async () => {
  const happening = fc.constantFrom<(phone: Phone) => unknown>(
    phone => phone.start('early'),
    phone => phone.start('early', true),
    phone => phone.stop(),
    phone => phone.answer('yes'),
    phone => phone.answer(new Error('no')),
    phone => phone.pass(3),
    phone => phone.pass(30),
  )
  await fc.assert(
    fc.asyncProperty(fc.array(happening), async happenings => {
      const phone = setUp()
      for (const happens of happenings) await happens(phone)
      phone.start('last')
      phone.log.length = 0
      // Ends a beat that an earlier heartbeat may have left open: its answer is dropped, and only
      // then the wait of 'last' begins. With none open, that wait began at start. Either way 10
      // seconds more bring the beat.
      await phone.answer('late')
      await phone.pass(10)
      await phone.answer('yes')
      expect(phone.log).toEqual(['last beats', 'last hears yes'])
      phone.stop()
      // The answer had set a timer for the next beat, which stop must cancel. The runs share one
      // fake clock, so a timer left by an earlier run would count too.
      expect(vi.getTimerCount()).toBe(0)
    }),
  )
})
