/*
 * Tests how the lists of people react to the member's own actions, to events from the service, to
 * typing and to a change of account. The scripted service answers every GET with the same three
 * people, so differences between the lists come from the code under test. Actions go through
 * PeopleActions, whose announced change the lists apply to their rows without loading again.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { collectReports, secretsOf } from '@/core/auth/testing'
import { connectProvider } from '@/core/realtime/connection'
import { ScriptedService } from '@/core/realtime/testing'
import { startPhone } from '@/core/testing'
import { override } from '@/platform/container/container'
import { fetchProvider } from '@/platform/http/fetch_transport'
import { ScriptedNetwork } from '@/platform/http/scripted_network'
import type { RelationAction } from '../data/relations'
import type { FollowState } from '../domain/relationship'
import { peopleActionsProvider } from './people_actions'
import { connectionsProvider, followRequestsProvider } from './people_lists'

beforeEach(() => {
  vi.useFakeTimers()
  collectReports()
})
afterEach(() => {
  vi.useRealTimers()
})

const pass = (milliseconds: number) => vi.advanceTimersByTimeAsync(milliseconds)

const user = (id: string) => ({ id, displayName: id, isVerified: false, hasTavoPlus: false })

/** Boris's phone. Every list has the same three people, whom he follows, asked and does not know. */
async function phone() {
  // Read anew at each request, so a test can alter it to change what the service says next.
  const follows: Record<string, FollowState> = { vera: 'following', ilya: 'requested', nino: 'none' }
  const asked: string[] = []
  const network = new ScriptedNetwork(({ method, url }) => {
    const { pathname, search } = new URL(url)
    // The same answer serves every action. It is why nino reads "requested" after a follow, and
    // such requests stay out of asked.
    if (method !== 'GET') return { body: { status: 'requested' } }
    asked.push(pathname.replace('/v1', '') + decodeURIComponent(search))
    const items = Object.entries(follows).map(([id, follow]) => ({
      user: user(id),
      relationship: { follow, followsYou: true, blockedByYou: false },
    }))
    return { body: { items } }
  })
  const socket = new ScriptedService()
  const { scope, session } = startPhone(
    await secretsOf('anna', 'boris'),
    override(fetchProvider, () => network.fetch),
    override(connectProvider, () => socket.connect),
  )
  await pass(0)
  // The three seconds cover the first load, the wait of a search, and the question that a new
  // connection causes.
  const open = async (userId: string, kind: 'followers' | 'following', text = '') => {
    const provider = connectionsProvider({ userId, kind, text })
    scope.listen(provider, () => {})
    await pass(3_000)
    // Evaluated when called, so one opened list can be compared before and after an action.
    const rows = () =>
      scope.read(provider).value?.items.map(({ user, relationship }) => `${user.id} ${relationship.follow}`)
    return { rows }
  }
  const act = (action: RelationAction, userId: string) =>
    scope.read(peopleActionsProvider.controller).run(action, userId)
  return { scope, session, socket, follows, asked, open, act }
}

const all = ['vera following', 'ilya requested', 'nino none']

// The first two cases differ in the owner alone: vera leaves Boris's own list of followings, but
// stays in her own list with the follow undone. Among Boris's followers, an unfollow keeps the
// row, while removing or blocking takes it away, because then that person no longer follows him.
test.each<[string, 'followers' | 'following', RelationAction, string, string[]]>([
  ['boris', 'following', 'unfollow', 'vera', ['ilya requested', 'nino none']],
  ['vera', 'following', 'unfollow', 'vera', ['vera none', 'ilya requested', 'nino none']],
  ['boris', 'followers', 'unfollow', 'vera', ['vera none', 'ilya requested', 'nino none']],
  ['boris', 'followers', 'removeFollower', 'ilya', ['vera following', 'nino none']],
  ['boris', 'followers', 'block', 'nino', ['vera following', 'ilya requested']],
  ['vera', 'followers', 'follow', 'nino', ['vera following', 'ilya requested', 'nino requested']],
])("in %s's list of %s, after %s of %s", async (owner, kind, action, whom, after) => {
  const { open, act } = await phone()
  const { rows } = await open(owner, kind)
  expect(rows()).toEqual(all)
  // No time passes after this, so the new rows come from the announced change and not from a load.
  await act(action, whom)
  // Before the service is asked again.
  expect(rows()).toEqual(after)
})

test('all open lists follow what happens elsewhere, each with one question', async () => {
  const { open, socket, follows, asked } = await phone()
  const lists = [await open('vera', 'followers'), await open('boris', 'following')]
  // Forgets the first loads, so that what is counted below was caused by the events.
  asked.length = 0
  // Changed at the service alone; the lists can learn of it just by asking.
  follows.ilya = 'following'
  for (let i = 0; i < 100; i++) socket.tell('follow:approved', {})
  await pass(5_000)
  for (const { rows } of lists) expect(rows()).toEqual(['vera following', 'ilya following', 'nino none'])
  // A hundred events lead to one request per open list.
  expect(asked).toEqual(['/follows/vera/followers', '/follows/boris/following'])
})

test('a search waits once, until nobody types any more', async () => {
  const { scope, asked, open } = await phone()
  // The new connection is a reason to ask, and would get in between.
  await open('vera', 'followers')
  asked.length = 0
  // Stands for a first letter typed and replaced after 200 ms, before its search has gone out; "a"
  // is therefore missing from asked.
  const close = scope.listen(connectionsProvider({ userId: 'vera', kind: 'followers', text: 'a' }), () => {})
  await pass(200)
  close()
  const { rows } = await open('vera', 'followers', 'an')
  expect(rows()).toEqual(all)
  expect(asked).toEqual(['/follows/vera/followers?q=an'])
  // The list keeps its finished wait, so loading again does not have to sit through the typing
  // delay a second time.
  void scope
    .read(connectionsProvider({ userId: 'vera', kind: 'followers', text: 'an' }).controller)
    .upkeep.mayHaveChanged()
  await pass(1_000)
  expect(asked).toHaveLength(2)
})

test('a request that is answered leaves the list, and another account has its own', async () => {
  const { scope, session, act, asked } = await phone()
  // Listening makes the list load and keeps it in use.
  scope.listen(followRequestsProvider, () => {})
  const ids = () => scope.read(followRequestsProvider).value?.items.map(({ id }) => id)
  await pass(3_000)
  await act('approveRequest', 'vera')
  await act('declineRequest', 'nino')
  // Approving and declining each take their member off the list, and ilya, to whom nothing was
  // done, remains.
  expect(ids()).toEqual(['ilya'])
  asked.length = 0
  await session.switchAccount('anna')
  // Checked before any time passes: Boris's requests must be gone at once, not when Anna's have
  // loaded.
  expect(ids()).toBeUndefined()
  // Lets the request for Anna's list go out, the single one after the switch.
  await pass(0)
  expect(asked).toEqual(['/follows/requests'])
})
