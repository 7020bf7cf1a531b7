/*
 * Checks with fake timers which messages ChatSignals marks as read.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { ChatSignals } from './chat_signals'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

test('messages that come without pause are read a few at a time, and none after the member has left', async () => {
  const read: string[] = []
  const chats = { markRead: async (_: string, id: string) => void read.push(id), tellTyping: async () => {} }
  const signals = new ChatSignals('chat', chats, { run: (_, run) => void run() }, 1_000)
  let stopLooking = () => {}
  for (const id of '12345678') {
    stopLooking()
    stopLooking = signals.look(id)
    await vi.advanceTimersByTimeAsync(200)
  }
  stopLooking()
  await vi.advanceTimersByTimeAsync(1_000)
  // Looks come every 200 ms and the pause is 500: the timer set at 0 fires at 500 with 3, the one
  // set at 600 fires at 1100 with 6. The one set at 1200 finds nothing in view.
  expect(read).toEqual(['3', '6'])
})
