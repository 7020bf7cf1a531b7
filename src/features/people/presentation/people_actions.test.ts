/*
 * Tests PeopleActions together with the news that makes dependent values load again. Each test
 * starts a phone with a scripted network and a scripted realtime service, acts, and then answers
 * the requests by hand in the order they were sent. Time is faked, so delays pass at once and the
 * number of questions can be counted exactly.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { jwtSubject } from '@/core/auth/login'
import { collectReports, secretsOf } from '@/core/auth/testing'
import { connectProvider } from '@/core/realtime/connection'
import { ScriptedService } from '@/core/realtime/testing'
import { startPhone } from '@/core/testing'
import { accountValue } from '@/core/values/account_value'
import { LoadedValue } from '@/core/values/loaded_value'
import { controllerProvider, override } from '@/platform/container/container'
import { fetchProvider } from '@/platform/http/fetch_transport'
import { type Reply, ScriptedNetwork } from '@/platform/http/scripted_network'
import { type RelationChange, relationChangesProvider, relationNewsProvider } from '../data/relations'
import { peopleActionsProvider } from './people_actions'

/** Something that depends on relations, and the requests for it. */
let questions = 0
/**
 * The loaded value is beside the point: each load raises the counter, which tells how often
 * relation news led to a question.
 */
const dependentProvider = controllerProvider('dependent', ref =>
  accountValue(ref, new LoadedValue(async () => questions++), relationNewsProvider),
)

let reports: string[]
beforeEach(() => {
  vi.useFakeTimers()
  reports = collectReports()
})
afterEach(() => {
  vi.useRealTimers()
})

/**
 * The async variant also lets promises go on, so pass(0) is enough for a request to go out or an
 * answer to arrive.
 */
const pass = (milliseconds: number) => vi.advanceTimersByTimeAsync(milliseconds)

/** Boris's phone, on which Anna is kept. The service answers when it is told to. */
async function phone() {
  // Answer functions of the open requests, oldest first.
  const waiting: ((reply: Reply) => void)[] = []
  const sent: string[] = []
  const network = new ScriptedNetwork(({ method, url, headers }) => {
    // Reads the account out of the token, so that sent shows in whose name each request was made.
    const member = jwtSubject(headers.get('authorization')!.replace('Bearer ', ''))
    sent.push(`${member}: ${method} ${new URL(url).pathname.replace('/v1', '')}`)
    return new Promise(answer => waiting.push(answer))
  })
  const socket = new ScriptedService()
  const { scope, ...rest } = startPhone(
    await secretsOf('anna', 'boris'),
    override(fetchProvider, () => network.fetch),
    override(connectProvider, () => socket.connect),
  )
  const heard: RelationChange[] = []
  // Listening keeps the value in use; otherwise news would have nobody to load for.
  scope.listen(dependentProvider, () => {})
  scope.listen(peopleActionsProvider, () => {})
  // The connection is new, and that alone is a reason to ask.
  await pass(3_000)
  questions = 0
  // Listens to the changes as they are provided at the time of the call, hence a second call after
  // an account switch.
  const hear = () => scope.read(relationChangesProvider).listen(change => heard.push(change))
  hear()
  return {
    ...rest,
    hear,
    sent,
    heard,
    socket,
    ticks: () => questions,
    // Read anew on each call; a test that needs the controller of an earlier session must hold on
    // to it.
    actions: () => scope.read(peopleActionsProvider.controller),
    running: () => Object.fromEntries(scope.read(peopleActionsProvider)),
    answer: (reply: Reply) => {
      waiting.shift()!(reply)
      return pass(0)
    },
  }
}

test('an answered action is known everywhere, and leads to one question', async () => {
  const { actions, running, sent, heard, answer, ticks, socket } = await phone()
  // Not awaited, because run ends only after the answer, which this test gives further down.
  void actions().run('follow', 'vera')
  // Neither the same again nor its opposite, from whatever page.
  void actions().run('unfollow', 'vera')
  void actions().run('block', 'ilya')
  // The guard is per member: the unfollow for vera is dropped, while the block for ilya starts
  // beside it.
  expect(running()).toEqual({ vera: 'follow', ilya: 'block' })
  await pass(0)
  expect(sent).toEqual(['boris: PUT /follows/vera', 'boris: PUT /blocks/ilya'])
  await answer({ body: { status: 'requested' } })
  await answer({})
  expect(running()).toEqual({})
  expect(heard).toEqual([
    { userId: 'vera', action: 'follow', outcome: { follow: 'requested' } },
    {
      userId: 'ilya',
      action: 'block',
      outcome: { follow: 'none', followsYou: false, blockedByYou: true },
    },
  ])
  // The service's own event about the same change joins the news from the actions, and together
  // they cost one question.
  socket.tell('relationship:changed', {})
  await pass(5_000)
  expect(ticks()).toBe(1)
})

// No answer at all, an error status, and a status that cannot be understood: in each case the
// change may be in force.
test.each<Reply>(['lost', 503, { body: { status: 'later' } }])(
  'an answer like %j reaches who asked, is never sent again, and is checked',
  async reply => {
    const { actions, running, sent, heard, answer, ticks } = await phone()
    const followed = actions().run('follow', 'vera')
    // The expectation is attached before the answer arrives, so the rejection already has a
    // handler when it happens.
    const failed = expect(followed).rejects.toThrow()
    await pass(0)
    await answer(reply)
    await failed
    // Long enough for a repeated request to show up in sent, if there were one.
    await pass(60_000)
    expect({ running: running(), heard, sent, ticks: ticks() }).toEqual({
      running: {},
      heard: [],
      sent: ['boris: PUT /follows/vera'],
      ticks: 1,
    })
  },
)

// Both the failure and the success of an old request have to stay silent.
test.each<Reply>(['lost', { body: { status: 'following' } }])(
  'another account hears nothing of what was under way (%j)',
  async reply => {
    const { actions, running, sent, heard, hear, answer, ticks, session } = await phone()
    const before = actions()
    // One request of each sort is under way in Boris's name when the account changes.
    const asBoris = [before.run('follow', 'vera'), before.recordVisit('vera')]
    await pass(0)
    await session.switchAccount('anna')
    await pass(3_000)
    // Anna's session asks for itself as it starts, so the count is taken after that and must not
    // grow.
    const ticksOfAnna = ticks()
    hear()
    await answer(reply)
    await answer(reply)
    // Neither old call may reject, and a new run on the old controller returns before it sends
    // anything.
    await Promise.all([...asBoris, before.run('follow', 'ilya')])
    await pass(60_000)
    expect({ running: running(), heard, ticks: ticks() }).toEqual({
      running: {},
      heard: [],
      ticks: ticksOfAnna,
    })
    expect(sent).toEqual(['boris: PUT /follows/vera', 'boris: POST /profiles/vera/visit'])
  },
)

test('a visit that fails is only noted, and nobody visits themselves', async () => {
  const { actions, sent, answer } = await phone()
  const visited = actions().recordVisit('vera')
  // Can be awaited without an answer, since a visit to one's own profile sends no request.
  await actions().recordVisit('boris')
  await pass(0)
  await answer(404)
  await visited
  expect(sent).toEqual(['boris: POST /profiles/vera/visit'])
  expect(reports).toContain('profile visit not recorded: ApiException')
})

// Columns are the number of events, the gap between them and the expected questions. A hundred
// within 200 ms share one; four that are 1,500 ms apart get one each; 500 over 10 seconds lead to
// ten, so a steady stream neither holds the question back for good nor causes one per event.
test.each([
  ['a hundred at once', 100, 2, 1],
  ['one every now and then', 4, 1_500, 4],
  ['a stream of them', 500, 20, 10],
])('%s: %i events, %i ms apart, lead to %i questions', async (_, count, apart, questions) => {
  const { socket, ticks } = await phone()
  for (let i = 0; i < count; i++) {
    socket.tell('follow:received', {})
    await pass(apart)
  }
  // Leaves time for a question that the last events may still have pending.
  await pass(5_000)
  expect(ticks()).toBe(questions)
})

test('without a network nobody asks before it is back', async () => {
  const { socket, ticks, lifecycle } = await phone()
  lifecycle.change({ online: false })
  socket.tell('follow:approved', {})
  await pass(60_000)
  expect(ticks()).toBe(0)
  // The news heard while offline was kept, and one question follows as soon as the network
  // returns.
  lifecycle.change({ online: true })
  await pass(0)
  expect(ticks()).toBe(1)
})
