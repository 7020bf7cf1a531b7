/*
 * Checks how long an invitation shows and what ends it or holds it back. Each case runs a list of
 * small steps against a fresh StageCall under fake time, then compares the stream id of its state.
 * A separate test checks that a push and a profile read from the service give the same host.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { Json } from '@/core/json'
import { readUserSummary } from '@/features/people/domain/user_summary'
import { readCallOnStage, StageCall } from './stage_call'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

const minute = 60_000
const host = { id: 'nino', displayName: 'Nino', isVerified: false, hasTavoPlus: false }
/**
 * Gives a full minute unless told otherwise, so `later(1)` is just enough to let a default
 * invitation run out.
 */
const to = (streamId: string, expiresIn = minute) => ({ streamId, host, title: '', expiresIn })

type Step = (call: StageCall) => unknown
const hear =
  (...invitation: Parameters<typeof to>): Step =>
  call =>
    call.hear(to(...invitation))
const later =
  (minutes: number): Step =>
  () =>
    void vi.advanceTimersByTime(minutes * minute)
const isOver: Step = call => call.isOver('a')
const refuse: Step = call => call.dismiss()
/** Long enough to be left alone. */
const respite = later(0.2)
const push: Step = call => call.hearPush(to('a'))

/**
 * The asynchronous advance lets the promise of `isInvited` settle as well as the timers. For
 * 'withdrawn' it answers false, which dismisses the invitation.
 */
const lineIsBack: Step = async call => {
  call.upkeep.mayHaveChanged()
  await vi.advanceTimersByTimeAsync(1_000)
}

// The last column is the stream id still shown, or undefined for none. With 99 minutes asked for
// and nothing left after five, the cap in StageCall must be at most five minutes. The invitation
// of 5,000 ms is held back after a refusal and is past its end when 12,000 ms have gone by.
test.each<[string, Step[], string | undefined]>([
  ['stands there', [hear('a')], 'a'],
  ['came too late', [hear('a', 0)], undefined],
  ['has run out', [hear('a'), later(1)], undefined],
  ['would stand for hours', [hear('a', 99 * minute), later(5)], undefined],
  ['made way for a newer one', [hear('a'), hear('b'), isOver], 'b'],
  ['was taken back', [hear('a'), isOver], undefined],
  ['leads to an open stream', [hear('open')], undefined],
  ['was refused before its push came', [hear('a'), refuse, push], undefined],
  ['came as a push alone', [push], 'a'],
  ['came again without pause', [hear('a'), refuse, isOver, hear('a')], undefined],
  ['still stands a while after that', [hear('a'), refuse, isOver, hear('a'), respite], 'a'],
  ['does not', [hear('a'), refuse, hear('a'), isOver, respite], undefined],
  ['ran out meanwhile', [hear('a'), refuse, hear('a', 5_000), respite], undefined],
  ['was taken back while nothing was heard', [hear('withdrawn'), lineIsBack], undefined],
  ['stands after a lost line', [hear('a'), lineIsBack], 'a'],
])('an invitation that %s', async (_, steps, shown) => {
  const call = new StageCall({
    isOpen: streamId => streamId === 'open',
    isInvited: async streamId => streamId !== 'withdrawn',
  })
  // Steps are awaited one by one, since a later one relies on what the earlier one left behind.
  for (const step of steps) await step(call)
  expect(call.state?.streamId).toBe(shown)
  call.dispose()
  // Disposing must clear the expiry timer and whatever the pauses and the upkeep have set.
  expect(vi.getTimerCount()).toBe(0)
})

test('the host looks the same, by whichever way the invitation has come', () => {
  const [hostAvatarUrl, hostId] = ['https://tavo.test/nino.jpg', 'nino']
  const words = { hostId, hostName: 'Nino', hostAvatarUrl, streamId: 'a', title: '' }
  // Numbers travel as text in a push, hence the quotes.
  const push = readCallOnStage(Json.of({ ...words, invitedAt: '1', expiresInMs: '60000' }))
  expect(push.host).toEqual(readUserSummary(Json.of({ ...host, avatarUrl: hostAvatarUrl })))
})
