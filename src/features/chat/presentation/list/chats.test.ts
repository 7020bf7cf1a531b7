/*
 * Checks how the chat list and an open conversation settle what reaches them in two ways: answers
 * of a scripted network and `chat:updated` events of a scripted socket. `phone` starts the app
 * with both, `conversation` turns a short text into the record that either one sends, and `shown`
 * turns a result back into such a text. Time is faked, and an answer with conversations takes 500
 * ms: news told after 300 ms overtake it, news told after 800 ms follow it.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { collectReports, secretsOf } from '@/core/auth/testing'
import type { JsonObject } from '@/core/json'
import { connectProvider } from '@/core/realtime/connection'
import { ScriptedService } from '@/core/realtime/testing'
import { startPhone } from '@/core/testing'
import { override } from '@/platform/container/container'
import { fetchProvider } from '@/platform/http/fetch_transport'
import { ScriptedNetwork } from '@/platform/http/scripted_network'
import { wait } from '@/platform/time/timers'
import { keptChatsProvider } from '../../data/kept_chats'
import type { Conversation } from '../../domain/conversation'
import { conversationProvider } from '../conversation/current_conversation'
import { chatsProvider } from './chats'

beforeEach(() => {
  vi.useFakeTimers()
  collectReports()
})
afterEach(() => void vi.useRealTimers())

/**
 * The async form also lets promises go on between the timers, which the requests need to get
 * anywhere.
 */
const pass = (milliseconds: number) => vi.advanceTimersByTimeAsync(milliseconds)

/** As "anna 7 r2 read 5": the message 7 is the last, at the second revision, and anna has read up to 5. */
function conversation(text: string): JsonObject {
  // The word `read` itself is skipped. "b 5 r1" has no fifth word, which makes
  // `peerLastReadMessageId` null.
  const [id, last, revision, , read] = text.split(' ')
  // The number of the last message is also the second at which it was written: 7 gives 00:00:07,
  // so a higher number is later. It has to be a single digit for the time to be valid.
  return {
    id,
    unreadCount: 1,
    unreadRevision: Number(revision!.slice(1)),
    canMessage: true,
    canCall: true,
    peerLastReadMessageId: read ?? null,
    lastMessage: {
      id: last,
      conversationId: id,
      senderId: id,
      clientMessageId: last,
      createdAt: `2026-01-01T00:00:0${last}Z`,
      updatedAt: `2026-01-01T00:00:0${last}Z`,
      text: last,
    },
  }
}

/**
 * `answers` has one page for each request, in order. Without `hasList`, the list fails with 500
 * while a single conversation can still be fetched.
 */
async function phone(answers: string[][], hasMore = false, hasList = true) {
  const network = new ScriptedNetwork(async ({ url }) => {
    const { pathname } = new URL(url)
    if (pathname === '/v1/chats' && !hasList) return 500
    // The last page is never taken away, so it answers all further requests too. A path other than
    // the list's gets only the first conversation of its page.
    const items = (answers.length > 1 ? answers.shift()! : answers[0]!).map(conversation)
    const page = hasMore ? { items, nextCursor: 'more' } : { items }
    await wait(500)
    return { body: pathname === '/v1/chats' ? page : items[0] }
  })
  const socket = new ScriptedService()
  const { scope } = startPhone(
    await secretsOf('boris'),
    override(fetchProvider, () => network.fetch),
    override(connectProvider, () => socket.connect),
  )
  await pass(0)
  // The fields in `more` are spread last, so they win over those that the text gives.
  const hear = (text: string, more?: JsonObject) =>
    socket.tell('chat:updated', { conversation: { ...conversation(text), ...more } })
  return { scope, hear }
}

/**
 * The default stands in for undefined only, so "read -" also expects that the null of the record
 * has become undefined on its way through the app.
 */
const shown = ({ id, unreadRevision, lastMessage, peerLastReadMessageId = '-' }: Conversation) =>
  `${id} ${lastMessage?.id} r${unreadRevision} read ${peerLastReadMessageId}`

// `during` is heard 200 ms before the answer comes, `after` once it is there. In the last two
// cases, c with message 2 is older than all rows: with more pages to come it is left out, without
// them it goes to the end.
test.each<[string, page: string[], hasMore: boolean, during: string[], after: string[], shows: string[]]>([
  ['the latest stands first', ['a 3 r1', 'b 5 r1'], false, [], [], ['b 5 r1 read -', 'a 3 r1 read -']],
  [
    'news overtake an answer',
    ['b 5 r1', 'a 3 r1'],
    false,
    ['a 7 r2 read 6'],
    [],
    ['a 7 r2 read 6', 'b 5 r1 read -'],
  ],
  ['nothing that grows goes back', ['a 7 r2 read 6'], false, [], ['a 5 r1 read 4'], ['a 7 r2 read 6']],
  ['a new one comes in its place', ['b 5 r1'], true, [], ['c 6 r1'], ['c 6 r1 read -', 'b 5 r1 read -']],
  ['one of a later page comes with it', ['b 5 r1'], true, [], ['c 2 r1'], ['b 5 r1 read -']],
  ['… unless there is none', ['b 5 r1'], false, [], ['c 2 r1'], ['b 5 r1 read -', 'c 2 r1 read -']],
])('%s', async (_, page, hasMore, during, after, shows) => {
  const { scope, hear } = await phone([page], hasMore)
  scope.listen(chatsProvider, () => {})
  await pass(300)
  for (const each of during) hear(each)
  await pass(500)
  for (const each of after) hear(each)
  expect(scope.read(chatsProvider).value!.items.map(shown)).toEqual(shows)
})

test('an open conversation keeps the newer record, too', async () => {
  const { scope, hear } = await phone([['a 3 r1 read 2']])
  const provider = conversationProvider('a')
  scope.listen(provider, () => {})
  await pass(300)
  // The answer, still on its way, brings the older "a 3 r1 read 2", and that must not replace
  // this.
  hear('a 7 r2 read 6')
  await pass(5_000)
  expect(shown(scope.read(provider).value!)).toBe('a 7 r2 read 6')
})

test('a late answer does not open again what was closed meanwhile', async () => {
  const { scope, hear } = await phone([['a 3 r1']])
  const provider = conversationProvider('a')
  scope.listen(provider, () => {})
  await pass(300)
  // Revision and message are the same as in the answer on its way, so neither number can tell
  // which of them is newer. What was heard during the request has to stay.
  hear('a 3 r1', { canMessage: false })
  await pass(300)
  expect(scope.read(provider).value).toMatchObject({ canMessage: false })
})

test('one conversation that was opened does not stand for all', async () => {
  // Only the list fails here. The conversation opened first is known by then, but must not be
  // shown as if it were the whole list: the value stays undefined, with the error beside it.
  const { scope } = await phone([['a 3 r1']], false, false)
  scope.listen(conversationProvider('a'), () => {})
  await pass(1_000)
  scope.listen(chatsProvider, () => {})
  await pass(10_000)
  const { value, error } = scope.read(chatsProvider)
  expect([value, error]).toMatchObject([undefined, { statusCode: 500 }])
})

test('a last message that only a newer app knows takes its conversation nowhere', async () => {
  const { scope, hear } = await phone([['a 3 r1']])
  scope.listen(chatsProvider, () => {})
  await pass(1_000)
  const { lastMessage } = conversation('a 5 r2')
  // With this `gifId` the app cannot read the message. The revision still moves on to 2, while
  // message 3 stays the last and the place in the list stays with it.
  hear('a 5 r2', { lastMessage: { ...(lastMessage as JsonObject), gifId: 'of-tomorrow' } })
  await pass(1_000)
  expect(scope.read(chatsProvider).value!.items.map(shown)).toEqual(['a 3 r2 read -'])
})

test('what the app cannot read hides nothing that the phone remembers', async () => {
  const { scope, hear } = await phone([['a 3 r1']])
  scope.listen(chatsProvider, () => {})
  await pass(1_000)
  const { lastMessage } = conversation('b 5 r1')
  hear('b 5 r1', { lastMessage: { ...(lastMessage as JsonObject), gifId: 'of-tomorrow' } })
  await pass(1_000)
  // `b` is not among the kept ones, and `a` can still be listed: one unreadable record does not
  // spoil the rest.
  const remembered = await scope.read(keptChatsProvider).conversations.list()
  expect(remembered?.map(({ id }) => id)).toEqual(['a'])
})
