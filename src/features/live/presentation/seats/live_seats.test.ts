/*
 * Checks that hasty taps on the host's panel lead to one request. The fake stage notes each
 * request by name and answers a little later, so that a second tap meets the first still under
 * way.
 */
import { expect, test } from 'vitest'
import { wait } from '@/platform/timers'
import type { StageRepository } from '../../data/stage_repository'
import { LiveSeats } from './live_seats'

const anna = { id: 'anna', displayName: 'Anna', isVerified: false, hasTavoPlus: false }

/** A host with this member somewhere on their panel. */
async function panel(people: object) {
  const requests: string[] = []
  const answer = (name: string) => async () => {
    requests.push(name)
    // Without this delay the requests would hardly overlap, and the guard for work under way would
    // go untested.
    await wait(5)
  }
  const stage: Partial<StageRepository> = {
    ofHost: async () => ({ guests: [], asks: [], invites: [], closed: false, ...people }),
    ...{ invite: answer('invite'), cancelInvitation: answer('cancel'), remove: answer('remove') },
    ...{ acceptAsk: answer('accept'), declineAsk: answer('decline'), setMuted: answer('mute') },
  }
  const seats = new LiveSeats('s', stage as StageRepository)
  // The lists must be loaded first: an answer to an ask does nothing for somebody who isn't in
  // them.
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

test('yes and no to the same person in one moment are the first of the two', async () => {
  const { seats, requests } = await panel({ asks: [anna] })
  await Promise.all([seats.acceptAsk(anna), seats.declineAsk(anna)])
  // By now the first answer is finished and its name is free again. What stops this one is that
  // Anna is no longer among the asks.
  await seats.declineAsk(anna)
  expect(requests).toEqual(['accept'])
  expect(seats.state.value?.asks).toEqual([])
})
