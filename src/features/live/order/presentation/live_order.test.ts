/*
 * Runs the lists of a stream's viewers, restrictions and moderators on a phone whose network and
 * live connection are scripted. The network answers from variables that change in the middle of a
 * test, as the state of a real service would. The clock is faked, so a test moves time on by
 * itself and then looks at what the lists show.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { collectReports, secretsOf } from '@/core/auth/testing'
import { connectProvider } from '@/core/realtime/connection'
import { ScriptedService } from '@/core/realtime/testing'
import { startPhone } from '@/core/testing'
import { override } from '@/platform/container/container'
import { fetchProvider } from '@/platform/http/fetch_transport'
import { ScriptedNetwork } from '@/platform/http/scripted_network'
import { liveModeratorsProvider, liveRestrictionsProvider, liveViewersProvider } from './live_order'

beforeEach(() => {
  vi.useFakeTimers()
  collectReports()
})
afterEach(() => void vi.useRealTimers())

const pass = (milliseconds: number) => vi.advanceTimersByTimeAsync(milliseconds)
const anna = { id: 'anna', displayName: 'Anna', isVerified: false, hasTavoPlus: false }

async function phoneOn(network: ScriptedNetwork, service = new ScriptedService()) {
  const { scope } = startPhone(
    await secretsOf('nino'),
    override(connectProvider, () => async (...call) => ({
      ...(await service.connect(...call)),
      // Only `ask` is replaced, and succeeds whatever is asked; the rest of the connection is that
      // of the scripted service, so events told there still arrive.
      ask: async () => ({ ok: true, viewers: 1 }),
    })),
    override(fetchProvider, () => network.fetch),
  )
  return scope
}

test('whoever is let back is among the viewers again, whichever answer comes first', async () => {
  let isBanned = true
  const network = new ScriptedNetwork(({ url }) => {
    // Both answers follow from `isBanned`, so the two lists never contradict each other on the
    // service's side.
    if (url.includes('/restrictions')) return { body: isBanned ? [{ user: anna, kind: 'BAN' }] : [] }
    return { body: { items: isBanned ? [] : [anna], nextCursor: null } }
  })
  const scope = await phoneOn(network)
  const [viewers, restrictions] = [liveViewersProvider('s'), liveRestrictionsProvider('s')]
  scope.subscribe(viewers, () => {})
  scope.subscribe(restrictions, () => {})
  const there = () => scope.read(viewers).value?.items.map(({ user }) => user.id)
  await pass(3_000)
  expect(there()).toEqual([])
  isBanned = false
  // Both lists are told of the change before time moves on, so their requests overlap.
  scope.read(viewers.controller).upkeep.mayHaveChanged()
  scope.read(restrictions.controller).upkeep.mayHaveChanged()
  await pass(3_000)
  expect(there()).toEqual(['anna'])
})

test('in a crowd that comes and goes without pause, the viewers stand still long enough to be pressed', async () => {
  let viewers = 5
  const stream = {
    ...{ id: 's', host: anna, guests: [], title: 'Songs', titleRevision: 2, previewRevision: 0 },
    ...{ visibility: 'PUBLIC', bannerRevision: 0, status: 'LIVE', viewers, peakViewers: 9 },
    ...{ createdAt: '2027-01-01T00:00:00.000Z', chatAfter: '', canModerateChat: true, microphoneOn: true },
    ...{ mutedGuestIds: [], guestStanding: 'NONE', mayAskToJoin: false },
  }
  const network = new ScriptedNetwork(({ url }) => {
    if (url.includes('/restrictions')) return { body: [] }
    if (url.includes('/chat')) return { body: { items: [], nextCursor: null } }
    // The only viewer is named after the current count, so a fresh answer shows as a new first
    // row.
    if (url.includes('/viewers'))
      return { body: { items: [{ ...anna, id: `${viewers}` }], nextCursor: null } }
    return { body: stream }
  })
  const service = new ScriptedService()
  const scope = await phoneOn(network, service)
  const moves: string[] = []
  scope.subscribe(liveViewersProvider('s'), () => {
    const first = scope.read(liveViewersProvider('s')).value?.items[0]?.user.id
    if (first !== undefined && first !== moves.at(-1)) moves.push(first)
  })
  await pass(3_000)
  // A hundred events, 100 ms apart, take 10 seconds. At most four different first rows may be seen
  // by then, the one from the start included.
  for (let i = 0; i < 100; i++) {
    service.tell('live:viewers', { streamId: 's', viewers: ++viewers, peakViewers: 200 })
    await pass(100)
  }
  expect(moves.length).toBeLessThanOrEqual(4)
  // Once the crowd is quiet, the list still has to catch up with the last count: 5 + 100 = 105.
  await pass(6_000)
  expect(moves.at(-1)).toBe('105')
})

test('what the service has done shows, though it said that it had failed', async () => {
  const people = { restrictions: [] as object[], moderators: [] as object[] }
  const network = new ScriptedNetwork(({ url, method }) => {
    if (method === 'GET')
      return { body: url.includes('/restrictions') ? people.restrictions : people.moderators }
    if (url.includes('/moderators')) people.moderators = [anna]
    else people.restrictions = [{ user: anna, kind: 'MUTE', until: null }]
    // The change is made before the failure is answered, so the deed is rejected though the
    // service has carried it out.
    return { status: 500 }
  })
  const scope = await phoneOn(network)
  const [restrictions, moderators] = [liveRestrictionsProvider('s'), liveModeratorsProvider('s')]
  scope.subscribe(restrictions, () => {})
  scope.subscribe(moderators, () => {})
  await pass(3_000)
  const deeds = [
    scope.read(restrictions.controller).mute('anna', null),
    scope.read(moderators.controller).set(anna, true),
  ]
  // The promises are gathered before the clock moves, because they reject while it runs and would
  // otherwise count as unhandled.
  const ends = Promise.allSettled(deeds)
  await pass(60_000)
  expect((await ends).map(({ status }) => status)).toEqual(['rejected', 'rejected'])
  // The one entry can only come from the service's own list, which has to be shown in spite of the
  // rejection.
  expect(scope.read(restrictions).value).toHaveLength(1)
  expect(scope.read(moderators).value).toHaveLength(1)
})
