/*
 * Drives LiveSeats from outside in three ways: repeated taps, news that overtakes the answer to a
 * request, and random play against a simulated service. The table tests use a stub that logs each
 * request and answers after a short wait. The property test keeps its own truth in
 * stageWithMembers, whose line can be slow or lose requests and answers, and which tells of
 * changes by ordered events. Once the line is quick again and time has passed, the panel must show
 * that truth.
 */
import fc from 'fast-check'
import { expect, onTestFinished, test, vi } from 'vitest'
import { collectReports } from '@/core/auth/testing'
import { ApiException } from '@/core/network/api_exception'
import { wait } from '@/platform/time/timers'
import type { LiveEvent } from '../../domain/live_event'
import type { StageRepository } from '../data/stage_repository'
import { LiveSeats } from './live_seats'

const anna = { id: 'anna', displayName: 'Anna', isVerified: false, hasTavoPlus: false }

/** A host with this member somewhere on their panel. */
async function panel(people: object) {
  const requests: string[] = []
  // The name is logged before the wait, so a request counts once it is sent. The wait keeps it
  // open long enough for a second press or an event to fall in between.
  const answer = (name: string) => async () => {
    requests.push(name)
    await wait(5)
  }
  const stage: Partial<StageRepository> = {
    // The given lists are spread last and replace the empty ones.
    ofHost: async () => ({ guests: [], asks: [], invites: [], closed: false, ...people }),
    ...{ invite: answer('invite'), cancelInvitation: answer('cancel'), remove: answer('remove') },
    ...{ acceptAsk: answer('accept'), declineAsk: answer('decline'), setMuted: answer('mute') },
  }
  const seats = new LiveSeats('s', stage as StageRepository)
  // Without loaded lists, acceptAsk and declineAsk would find nobody and send nothing.
  await seats.refresh()
  return { seats, requests }
}

test.each<[string, object, (seats: LiveSeats) => Promise<void>, string]>([
  ['Invite', {}, seats => seats.invite(anna), 'invite'],
  ['Withdraw', { invites: [anna] }, seats => seats.cancelInvitation(anna), 'cancel'],
  ['Take on air', { asks: [anna] }, seats => seats.acceptAsk(anna), 'accept'],
  ['Decline', { asks: [anna] }, seats => seats.declineAsk(anna), 'decline'],
  ['Take off air', { guests: [anna] }, seats => seats.takeOff(anna), 'remove'],
  ['Mute', { guests: [anna] }, seats => seats.setMuted(anna, true), 'mute'],
])('"%s" tapped twice is one request', async (_, people, press, request) => {
  const { seats, requests } = await panel(people)
  await Promise.all([press(seats), press(seats)])
  expect(requests).toEqual([request])
})

const people = [anna]
const about = { streamId: 's', userId: 'anna' }
const asks: LiveEvent = { kind: 'asked', streamId: 's', user: anna }
/**
 * The event carries the whole list, not a difference: guests([]) means that nobody is on stage any
 * more.
 */
const guests = (guests: (typeof anna)[]): LiveEvent => ({ kind: 'guests', streamId: 's', guests })

// Each row holds a name, the panel before, the act, the events heard while it runs, and the part
// of the state expected afterwards.
test.each<[string, object, (seats: LiveSeats) => Promise<void>, LiveEvent[], object]>([
  [
    'whoever has refused is invited no more',
    {},
    seats => seats.invite(anna),
    [{ kind: 'inviteAnswered', ...about }],
    { invites: [] },
  ],
  [
    'whoever asks again after a no is there',
    { asks: people },
    seats => seats.declineAsk(anna),
    [{ kind: 'askDropped', ...about }, asks],
    { asks: people },
  ],
  [
    'whoever has come on stage meanwhile is invited no more',
    {},
    seats => seats.invite(anna),
    [guests(people)],
    { guests: people, invites: [] },
  ],
  [
    'a guest who is back is there',
    { guests: people },
    seats => seats.takeOff(anna),
    [guests([]), guests(people)],
    { guests: people },
  ],
])('%s, though the answer to what the host did before comes later', async (_, before, act, news, after) => {
  const { seats, requests } = await panel(before)
  // Not awaited yet: the events below are heard in the same synchronous run, before the answer can
  // come.
  const acting = act(seats)
  for (const event of news) seats.hear(event)
  await acting
  expect(seats.state.value).toMatchObject(after)
  // The same can be done again.
  await act(seats)
  // The second act must get through as well. In the first row, an invitation still shown would
  // make invite return early, leaving one request.
  expect(requests).toHaveLength(2)
})

test('yes and no to the same person in one moment are the first of the two', async () => {
  const { seats, requests } = await panel({ asks: [anna] })
  // Both go by the name "answer anna", so the second finds the first under way.
  await Promise.all([seats.acceptAsk(anna), seats.declineAsk(anna)])
  // By now Anna is no longer among the asks, so this one returns before sending anything.
  await seats.declineAsk(anna)
  expect(requests).toEqual(['accept'])
  expect(seats.state.value?.asks).toEqual([])
})

/** A stage at the service, with members who ask, answer and leave. Requests and events take their time. */
function stageWithMembers() {
  // The truth at the service, as ids. Nobody on stage is also in asks or invites, since seat
  // clears both and neither list takes in a guest.
  const people = { guests: [] as string[], asks: [] as string[], invites: [] as string[] }
  let closed = false
  // The time is in milliseconds for one way. Each attempt of a request takes one entry off the
  // front of the losses, which says which half of it gets lost.
  const line = { takes: 20, loses: [] as ('request' | 'answer')[] }
  const memberOf = (id: string) => ({ ...anna, id })
  const has = (list: keyof typeof people, id: string) => people[list].includes(id)
  const drop = (list: keyof typeof people, id: string) => {
    people[list] = people[list].filter(each => each !== id)
  }
  let events = Promise.resolve()
  const tell = (event: LiveEvent) => {
    const arrival = wait(line.takes)
    // The delay runs from the telling, but an event still waits for those before it. One told at 0
    // with 400 ms arrives at 400; one told at 100 with 20 ms would be there at 120, yet comes
    // after it.
    events = events.then(() => arrival).then(() => seats.hear(event))
  }
  const tellGuests = () => tell({ kind: 'guests', streamId: 's', guests: people.guests.map(memberOf) })
  const over = (list: 'asks' | 'invites', kind: 'askDropped' | 'inviteAnswered') => (userId: string) => {
    // Whoever is not in the list causes no event, so repeating this is harmless.
    if (!has(list, userId)) return
    drop(list, userId)
    tell({ kind, streamId: 's', userId })
  }
  const [askIsOver, inviteIsOver] = [over('asks', 'askDropped'), over('invites', 'inviteAnswered')]
  const seat = (id: string) => {
    askIsOver(id)
    people.guests = [...people.guests, id]
    inviteIsOver(id)
    tellGuests()
  }
  const leave = (id: string) => {
    if (!has('guests', id)) return
    drop('guests', id)
    tellGuests()
  }
  /** What gets no answer is sent again, and done once. */
  const serve = async <T>(act: () => T, signal?: AbortSignal): Promise<T> => {
    // The answer is wrapped because many acts return undefined, which would otherwise look like
    // not done.
    let done: { answer: T } | undefined
    for (let attempts = 3; attempts > 0; attempts--) {
      // Looked at only between attempts: an abort during the wait does not stop the attempt that
      // is under way.
      signal?.throwIfAborted()
      await wait(line.takes)
      const lost = line.loses.shift()
      // A lost answer still means the act was done. With losses of an answer and then a request,
      // the first attempt acts, the second does nothing, and the third returns the stored answer
      // after six waits, 120 ms at 20 each.
      if (lost !== 'request') done ??= { answer: act() }
      await wait(line.takes)
      if (done && !lost) return done.answer
    }
    // After three losses the caller sees a failure, even if the act was done and only its answers
    // were lost.
    throw new ApiException({})
  }
  const service: Partial<StageRepository> = {
    ofHost: () =>
      serve(() => ({
        guests: people.guests.map(memberOf),
        asks: people.asks.map(memberOf),
        invites: people.invites.map(memberOf),
        closed,
      })),
    invite: (_, id, signal) =>
      serve(() => {
        if (has('invites', id) || has('guests', id)) return
        // An invitation takes the place of the ask. Only the dropped ask is told; the invitation
        // itself has no event.
        askIsOver(id)
        people.invites = [...people.invites, id]
      }, signal),
    cancelInvitation: (_, id, signal) => serve(() => inviteIsOver(id), signal),
    // Accepting an ask that is already over succeeds and changes nothing.
    acceptAsk: (_, id, signal) => serve(() => has('asks', id) && seat(id), signal).then(() => {}),
    declineAsk: (_, id, signal) => serve(() => askIsOver(id), signal),
    remove: (_, id, { signal }) => serve(() => leave(id), signal),
    // No event tells of this, so the panel knows it only from its own act or from loading.
    setClosed: (_, isClosed) => serve(() => void (closed = isClosed)),
  }
  const seats = new LiveSeats('s', service as StageRepository)
  /** Only what the panel offers can be pressed. */
  const shows = (list: keyof typeof people, id: string) =>
    seats.state.value?.[list].some(each => each.id === id) === true
  // Failures are expected on a lossy line; uncaught, they would surface as unhandled rejections.
  const press = (isThere: boolean, act: () => Promise<void>) => void (isThere && act().catch(() => {}))
  const isLoaded = () => seats.state.value !== undefined
  const acts = {
    invite: (id: string) =>
      press(isLoaded() && !shows('guests', id) && !shows('invites', id), () => seats.invite(memberOf(id))),
    withdraw: (id: string) => press(shows('invites', id), () => seats.cancelInvitation(memberOf(id))),
    accept: (id: string) => press(shows('asks', id), () => seats.acceptAsk(memberOf(id))),
    decline: (id: string) => press(shows('asks', id), () => seats.declineAsk(memberOf(id))),
    takeOff: (id: string) => press(shows('guests', id), () => seats.takeOff(memberOf(id))),
    close: () => press(isLoaded(), () => seats.setClosed(!seats.state.value!.closed)),
    'they ask'(id: string) {
      if (closed || has('guests', id)) return
      if (!has('asks', id)) people.asks = [...people.asks, id]
      // Told even when the ask was already there, so the panel must cope with hearing it twice.
      tell({ kind: 'asked', streamId: 's', user: memberOf(id) })
    },
    'they ask no more': askIsOver,
    'they say yes': (id: string) => has('invites', id) && seat(id),
    'they say no': inviteIsOver,
    'they leave': leave,
    slow: () => (line.takes = 400),
    quick: () => (line.takes = 20),
    'a lost request': () => line.loses.push('request'),
    'a lost answer': () => line.loses.push('answer'),
  } satisfies Record<string, (id: string) => unknown>
  // Sorted because the order of people is not compared; map has made a new array, so the state
  // stays untouched.
  const idsOf = (list: readonly { id: string }[] = []) => list.map(({ id }) => id).sort()
  return {
    seats,
    line,
    acts,
    shown: () => {
      // Before the first load closed is undefined, which never equals the real value: the
      // comparison also demands that loading succeeded.
      const { guests, asks, invites, closed } = seats.state.value ?? {}
      return { guests: idsOf(guests), asks: idsOf(asks), invites: idsOf(invites), closed }
    },
    real: () => ({
      guests: people.guests.toSorted(),
      asks: people.asks.toSorted(),
      invites: people.invites.toSorted(),
      closed,
    }),
  }
}

test('whatever host and members do, the panel shows in the end who is on stage, asks and is invited', async () => {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  collectReports()
  // Built only for its names, so an act added there joins the random steps by itself.
  const names = Object.keys(stageWithMembers().acts) as (keyof ReturnType<typeof stageWithMembers>['acts'])[]
  // The pauses lie on both sides of 800 ms, the round trip on a slow line, so steps fall both
  // during and after a request.
  const step = fc.tuple(
    fc.constantFrom(...names),
    fc.constantFrom('anna', 'boris'),
    fc.constantFrom(300, 400, 700, 1_500),
  )
  await fc.assert(
    fc.asyncProperty(fc.array(step, { maxLength: 25 }), async steps => {
      // Timers left over from the run before must not fire into this one.
      vi.clearAllTimers()
      const { seats, line, acts, shown, real } = stageWithMembers()
      // Not awaited, so that steps also happen while the first load is still open.
      void seats.refreshQuietly()
      for (const [name, id, time] of steps) {
        acts[name](id)
        await vi.advanceTimersByTimeAsync(time)
      }
      // Changes the same object that the service reads, and drops losses not yet used up.
      Object.assign(line, { takes: 20, loses: [] })
      // A minute of fake time for whatever is still open or being retried to settle.
      await vi.advanceTimersByTimeAsync(60_000)
      expect(shown()).toEqual(real())
      seats.dispose()
    }),
    { numRuns: 1_000 },
  )
})
