/*
 * Checks which requests the staff providers send after something changes, by recording the paths
 * that reach a scripted network. `phone` starts an account on that network and a scripted socket,
 * lets the first loads pass and empties the record, so that a test sees what follows from its own
 * steps. The tests then change something through the actions, the socket or new listeners, move
 * the fake clock with `pass`, and compare the recorded paths. The last test builds its own phone
 * instead, because there each answer has to take a second.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { collectReports, secretsOf } from '@/core/auth/testing'
import { connectProvider } from '@/core/realtime/connection'
import { ScriptedService } from '@/core/realtime/testing'
import { startPhone } from '@/core/testing'
import { override, type Provider } from '@/platform/container/container'
import { fetchProvider } from '@/platform/http/fetch_transport'
import { type Reply, ScriptedNetwork } from '@/platform/http/scripted_network'
import { wait } from '@/platform/time/timers'
import { type StaffActions, staffActionsProvider } from './staff_actions'
import { auditProvider, caseQueueProvider, inviteesProvider, staffPeopleProvider } from './staff_lists'
import {
  caseProvider,
  escalationsProvider,
  invitationPolicyProvider,
  inviteChainProvider,
  isRecordThereProvider,
  standingProvider,
  userInvitationLimitProvider,
} from './staff_values'

// The clock has to be fake before a phone starts, or its timers would run in real time and `pass`
// could not move them.
beforeEach(() => {
  vi.useFakeTimers()
  collectReports()
})
afterEach(() => void vi.useRealTimers())

/**
 * The async variant also lets promises settle between timers. `pass(0)` therefore lets work that
 * has begun go on without moving the clock.
 */
const pass = (milliseconds: number) => vi.advanceTimersByTimeAsync(milliseconds)

/**
 * Used both as the item of the open queue and, with `more`, as the case itself, so that the two
 * agree. It has no `assigneeId`: if one shows up later, it doesn't come from these answers.
 */
const summary = {
  id: 'case',
  targetType: 'POST',
  targetId: 'post',
  status: 'OPEN',
  priority: 1,
  reportsCount: 1,
  topReason: 'SPAM',
  autoHidden: false,
  createdAt: '2026-01-01T00:00:00.000Z',
}
const more = { snapshot: {}, media: [], reports: [], targetStrikes: 0, targetSanctions: [], canDecide: true }

/**
 * The keys are paths without `/v1` but with their query, exactly as `phone` builds them. A path
 * that is absent here, such as the queue of actioned cases, is answered with an empty list.
 */
const answers: Record<string, unknown> = {
  '/moderation/cases?status=OPEN': { items: [summary] },
  '/moderation/cases/case': { ...summary, ...more },
  '/moderation/users/vera': { user: null, strikes: [], sanctions: [], canDecide: true },
  '/moderation/users/vera/invitations': { chain: [], root: true, invited: 0, tree: 0, treeCapped: false },
  '/moderation/escalations': [],
  '/admin/users/vera/invite-limit': { limit: 5, defaultLimit: 5, joined: 1, remaining: 4, maxLimit: 9 },
  '/admin/invites/policy': { perPerson: 5, maxLimit: 9 },
}

/** The phone of somebody with all rights, who looks at these. `write` answers what they change. */
async function phone(watched: readonly Provider<unknown>[], write: () => Reply | Promise<Reply> = () => 200) {
  const sent: string[] = []
  const network = new ScriptedNetwork(({ method, url }) => {
    const { pathname, search } = new URL(url)
    const path = pathname.replace('/v1', '') + search
    // Reads are noted by their path alone and writes with the method in front, as in `POST
    // /moderation/cases/case/assign`. Expected reads can so be written as plain paths.
    sent.push(method === 'GET' ? path : `${method} ${path}`)
    return method === 'GET' ? { body: answers[path] ?? { items: [] } } : write()
  })
  const socket = new ScriptedService()
  const { scope } = startPhone(
    await secretsOf('boris'),
    override(fetchProvider, () => network.fetch),
    override(connectProvider, () => socket.connect),
  )
  // The listeners are never removed, so what is watched stays in use for the whole test and has a
  // reason to be read again.
  for (const each of watched) scope.listen(each, () => {})
  await pass(3_000)
  // Emptied in place, since the network's handler goes on pushing into this same array. From here
  // on it holds what comes after the first loads.
  sent.length = 0
  const actions = scope.read(staffActionsProvider.controller)
  return { scope, socket, sent, actions }
}

const everything = [
  caseQueueProvider('open'),
  caseQueueProvider('actioned'),
  caseQueueProvider('dismissed'),
  caseProvider('case'),
  escalationsProvider,
  standingProvider('vera'),
  inviteChainProvider('vera'),
  inviteesProvider('vera'),
  userInvitationLimitProvider('vera'),
  invitationPolicyProvider,
  auditProvider,
  staffPeopleProvider(''),
]
const cases = ['OPEN', 'ACTIONED', 'DISMISSED'].map(status => `/moderation/cases?status=${status}`)
/**
 * The first entry is also used alone, as `standing[0]`, for a case that is taken. Otherwise the
 * order doesn't matter, since both sides are sorted before they are compared.
 */
const standing = [
  '/moderation/escalations',
  '/moderation/users/vera',
  '/moderation/cases/case',
  '/moderation/users',
  '/moderation/users/vera/invitees',
  '/moderation/users/vera/invitations',
]
const allowances = ['/admin/users/vera/invite-limit', '/admin/invites/policy']

test.each<[string, (actions: StaffActions) => Promise<void>, readonly string[]]>([
  ['a case is taken', it => it.assign('case'), [...cases, '/moderation/cases/case', standing[0]!]],
  ['a role is given', it => it.setRole('vera', 'moderator'), standing],
  ['a sanction is lifted', it => it.liftSanction('mute'), standing],
  ['a strike is lifted', it => it.liftStrike('strike'), standing],
  ['the common allowance changes', it => it.setInvitationPolicy(3), allowances],
  ['a member gets an allowance', it => it.setInvitationLimit('vera', 3), allowances],
  ['a member has none any more', it => it.clearInvitationLimit('vera'), allowances],
])('%s: what it may have changed is read again, also when it fails', async (_, act, again) => {
  // The 409 makes the change fail. The same reads are expected then, since the phone can't tell
  // from a failure what the service holds now. Each reply gets a fresh phone, so that no reads
  // carry over.
  for (const reply of [200, 409] as const) {
    const { actions, sent } = await phone(everything, () => reply)
    // The clock moves while the action runs: if the action waited for a timer, awaiting it first
    // would never end. The first entry sent is the change itself, which `slice(1)` leaves out. The
    // rest is compared as a list, so a path that is read twice fails too.
    await Promise.all([act(actions).catch(() => {}), pass(3_000)])
    // Whatever staff do stands in the log.
    expect(sent.slice(1).sort()).toEqual([...again, '/admin/audit'].sort())
  }
})

test('fifty changes at once cost the open queue two questions at most, and those who look back none', async () => {
  const { socket, sent } = await phone(everything)
  // Fifty messages 10 ms apart take half a second, and the 3 seconds after them leave room for
  // reads that were put off.
  for (let i = 0; i < 50; i++) {
    socket.tell('moderation:case', {})
    await pass(10)
  }
  await pass(3_000)
  // The set tells which paths were read, however often. The queues of actioned and dismissed cases
  // must not be among them.
  expect(new Set(sent)).toEqual(
    new Set([cases[0], '/moderation/cases/case', '/moderation/escalations', '/moderation/users/vera']),
  )
  // The set above hides repetition, so the open queue is counted separately.
  expect(sent.filter(each => each === cases[0]).length).toBeLessThanOrEqual(2)
})

test('a report is taken once, however often it is tapped, and shows it before the service is asked', async () => {
  // Holds the resolver of the latest write. Until it is called the request stays open, which is
  // the time in which a second tap could do harm.
  let answer = (_: Reply) => {}
  const { scope, actions, sent } = await phone(everything, () => new Promise(reply => (answer = reply)))
  const taken = Promise.all([actions.assign('case'), actions.assign('case')])
  // No time passes, but a second request would have gone out by now and would stand in the list.
  await pass(0)
  expect(sent).toEqual(['POST /moderation/cases/case/assign'])
  answer(200)
  await taken
  // The scripted answers name no assignee, so `boris` can only have been filled in on the phone,
  // from the account it was started with.
  expect(scope.read(caseProvider('case')).value?.assigneeId).toBe('boris')
  expect(scope.read(caseQueueProvider('open')).value?.items[0]?.assigneeId).toBe('boris')
})

test('a text that is typed letter by letter is searched for once', async () => {
  const { scope, sent } = await phone([])
  // Each text is listened to for 100 ms, and all but the last are then left. The test passes only
  // if a search that is dropped this soon sends nothing.
  for (const text of ['a', 'an', 'ann']) {
    const leave = scope.listen(staffPeopleProvider(text), () => {})
    await pass(100)
    if (text !== 'ann') leave()
  }
  await pass(1_000)
  expect(sent).toEqual(['/moderation/users?q=ann'])
})

test('with slow answers, a whole record is there after the second: the rights, and then all at once', async () => {
  // Each answer takes a second, so the number of rounds can be read from the clock: requests made
  // together end together, while one that waits for another ends a second later.
  const network = new ScriptedNetwork(async ({ url }) => {
    await wait(1_000)
    const path = new URL(url).pathname.replace('/v1', '')
    // One body serves the paths without an answer of their own: it carries an id and permissions
    // for the account as well as `items` for lists.
    return { body: answers[path] ?? { id: 'boris', permissions: ['platform.settings'], items: [] } }
  })
  const { scope } = startPhone(
    await secretsOf('boris'),
    override(fetchProvider, () => network.fetch),
  )
  scope.listen(isRecordThereProvider('vera'), () => {})
  // The rights arrive at 1,000 ms, and only then is the allowance asked for, which arrives at
  // 2,000. At 1,900 the record is thus incomplete, and at 2,100 it is whole. One more round would
  // end at 3,000 and fail the test.
  await pass(1_900)
  expect(scope.read(isRecordThereProvider('vera'))).toBe(false)
  await pass(200)
  expect(scope.read(isRecordThereProvider('vera'))).toBe(true)
  expect(scope.read(inviteesProvider('vera')).value).toBeDefined()
  expect(scope.read(userInvitationLimitProvider('vera')).value).toBeDefined()
})
