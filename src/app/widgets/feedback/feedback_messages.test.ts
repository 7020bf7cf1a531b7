/*
 * Checks how long feedback messages stay and what ends them early. Time is faked, so the tests
 * step to the last millisecond before a limit and then over it: 4000 for plain words, 8000 for a
 * message with a button. Most build the controller alone with a lifecycle they drive; the last
 * takes it from the provider, because the tie to the account is made there.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { secretsOf } from '@/core/auth/testing'
import { startPhone } from '@/core/testing'
import { DrivenLifecycle } from '@/platform/page/lifecycle'
import { FeedbackMessages, feedbackMessagesProvider } from './feedback_messages'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

/**
 * The state outlives the message with `isShown` off, so the text alone would not tell whether it
 * is still to be seen.
 */
const shown = (messages: FeedbackMessages) => (messages.state?.isShown ? messages.state.text : undefined)

test('the same text is shown once, and its time does not start again', async () => {
  const messages = new FeedbackMessages(new DrivenLifecycle())
  const gone = vi.fn()
  void messages.show('Saved').then(gone)
  const first = messages.state
  await vi.advanceTimersByTimeAsync(3000)
  void messages.show('Saved').then(gone)
  // The very same object: the second call has changed no state.
  expect(messages.state).toBe(first)

  // 3000 and 1000 make the whole 4000, counted from the first call. Both calls got one promise, so
  // both hear of the end.
  await vi.advanceTimersByTimeAsync(1000)
  expect(shown(messages)).toBeUndefined()
  expect(gone).toHaveBeenCalledTimes(2)

  void messages.show('Saved')
  expect(shown(messages)).toBe('Saved')
  // Ids count on from the faded message, so the same words now make a new one.
  expect(messages.state!.id).not.toBe(first!.id)
})

test('another text takes the place at once, with its whole time before it', async () => {
  const messages = new FeedbackMessages(new DrivenLifecycle())
  const gone = vi.fn()
  void messages.show('Saved').then(gone)
  await vi.advanceTimersByTimeAsync(3000)
  void messages.show('No connection')
  await vi.advanceTimersByTimeAsync(3999)
  // The first promise settles as soon as its message is replaced, not when its own time would have
  // ended.
  expect(gone).toHaveBeenCalledOnce()
  expect(shown(messages)).toBe('No connection')
  await vi.advanceTimersByTimeAsync(1)
  expect(shown(messages)).toBeUndefined()
})

test('who has put the app away reads the message when they are back', async () => {
  const lifecycle = new DrivenLifecycle('hidden')
  const messages = new FeedbackMessages(lifecycle)
  void messages.show('Not saved')
  // Far more than 4000, but no timer runs while the app is hidden.
  await vi.advanceTimersByTimeAsync(60_000)
  lifecycle.change({ state: 'resumed' })
  await vi.advanceTimersByTimeAsync(3000)
  lifecycle.change({ state: 'hidden' })
  await vi.advanceTimersByTimeAsync(60_000)
  lifecycle.change({ state: 'resumed' })
  // The 3000 read before do not count: after the return the whole 4000 must pass again.
  await vi.advanceTimersByTimeAsync(3999)
  expect(shown(messages)).toBe('Not saved')
  await vi.advanceTimersByTimeAsync(1)
  expect(shown(messages)).toBeUndefined()
})

test('an offer leaves time to decide, and goes with the account that it was made to', async () => {
  const { scope, session } = startPhone(await secretsOf('boris', 'anna'))
  const messages = scope.read(feedbackMessagesProvider.controller)
  await vi.advanceTimersByTimeAsync(0)
  const run = vi.fn()
  void messages.show('Not shared', { label: 'Open', run })
  // Past the 4000 of plain words, but within the 8000 of an offer.
  await vi.advanceTimersByTimeAsync(7000)
  expect(shown(messages)).toBe('Not shared')
  // The same words about another post.
  void messages.show('Not shared', { label: 'Open', run })
  // 14000 since the first offer: had the second gone on as the same message, it would have ended
  // at 8000.
  await vi.advanceTimersByTimeAsync(7000)
  expect(shown(messages)).toBe('Not shared')
  // The second offer has used only 7000 of its time, so it is the change of account that hides it.
  await session.switchAccount('boris')
  expect(shown(messages)).toBeUndefined()
})
