/*
 * Checks how seen posts are gathered into batches and when these go out. The limits, the
 * foreground state and the sending are passed in as plain functions, so the tests need no
 * container and no network.
 */
import { expect, test, vi } from 'vitest'
import { wait } from '@/platform/time/timers'
import { PostSignals } from './post_signals'

const limits = { signalsBatchMax: 10, signalsFlushEveryMs: 10_000, dwellMinMs: 1_000, dwellMaxMs: 60_000 }

test.each([
  ['as many at once as the service takes', 2, [2, 2, 1]],
  ['never to a service that takes none', 0, []],
])('signals go out %s', async (_, signalsBatchMax, batches) => {
  const sent: number[] = []
  const signals = new PostSignals({
    limits: () => ({ ...limits, signalsBatchMax }),
    isInFront: () => true,
    send: async ({ length }) => {
      // A loop without an end would hold up the test for ever.
      if (sent.push(length) > 5) throw new Error('too many requests')
    },
  })
  // Five impressions with a maximum of 2 leave as 2, 2 and 1. With a maximum of 0 none is
  // collected.
  for (const id of ['1', '2', '3', '4', '5']) signals.seen(id)
  signals.sendNow()
  await wait(0)
  expect(sent).toEqual(batches)
})

test('how long the last post was looked at goes out with all else when the app is left', async () => {
  const send = vi.fn(async () => {})
  const world = { isInFront: true }
  const signals = new PostSignals({ limits: () => limits, isInFront: () => world.isInFront, send })
  signals.seen('1')
  world.isInFront = false
  signals.sendNow()
  // `sendNow` sends in a microtask, so this call in the same run still joins the batch. 3000 ms
  // lies between the limits of 1000 and 60000 and goes out unchanged.
  signals.lookedAt('1', 3_000)
  await vi.waitFor(() => expect(send).toHaveBeenCalled())
  expect(send.mock.calls).toEqual([
    [
      [
        { postId: '1', type: 'impression' },
        { postId: '1', type: 'dwell', valueMs: 3_000 },
      ],
    ],
  ])
})
