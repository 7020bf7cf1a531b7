import { expect, test, vi } from 'vitest'
import { PostSignals } from './post_signals'

test('how long the last post was looked at goes out with all else when the app is left', async () => {
  const send = vi.fn(async () => {})
  const world = { isInFront: true }
  const rules = { signalsBatchMax: 10, signalsFlushEveryMs: 10_000, dwellMinMs: 1_000, dwellMaxMs: 60_000 }
  const signals = new PostSignals({ rules: () => rules, isInFront: () => world.isInFront, send })
  signals.seen('1')
  world.isInFront = false
  signals.sendNow()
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
