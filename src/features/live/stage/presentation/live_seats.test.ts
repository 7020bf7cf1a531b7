import { expect, test } from 'vitest'
import { wait } from '@/platform/time/timers'
import type { LiveEvent } from '../../domain/live_event'
import type { StageRepository } from '../data/stage_repository'
import { LiveSeats } from './live_seats'

const anna = { id: 'anna', displayName: 'Anna', isVerified: false, hasTavoPlus: false }

/** A host with this member somewhere on their panel. */
async function panel(people: object) {
  const requests: string[] = []
  const answer = (name: string) => async () => {
    requests.push(name)
    await wait(5)
  }
  const stage: Partial<StageRepository> = {
    ofHost: async () => ({ guests: [], asks: [], invites: [], closed: false, ...people }),
    ...{ invite: answer('invite'), cancelInvitation: answer('cancel'), remove: answer('remove') },
    ...{ acceptAsk: answer('accept'), declineAsk: answer('decline'), setMuted: answer('mute') },
  }
  const seats = new LiveSeats('s', stage as StageRepository)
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
const guests = (guests: (typeof anna)[]): LiveEvent => ({ kind: 'guests', streamId: 's', guests })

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
  const acting = act(seats)
  for (const event of news) seats.hear(event)
  await acting
  expect(seats.state.value).toMatchObject(after)
  // The same can be done again.
  await act(seats)
  expect(requests).toHaveLength(2)
})

test('yes and no to the same person in one moment are the first of the two', async () => {
  const { seats, requests } = await panel({ asks: [anna] })
  await Promise.all([seats.acceptAsk(anna), seats.declineAsk(anna)])
  await seats.declineAsk(anna)
  expect(requests).toEqual(['accept'])
  expect(seats.state.value?.asks).toEqual([])
})
