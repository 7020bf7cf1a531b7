/*
 * Checks that of two counts for a conversation the one with the higher revision stays, whether it
 * came with an answer or was heard during the request. Each case loads twice: first `known`, then
 * `answer`, with `heard` in between.
 */
import { expect, test } from 'vitest'
import type { ChatUnread } from '../../domain/chat_unread'
import { UnreadMessages } from './unread_messages'

const unread = (conversationId: string, unreadCount: number, unreadRevision: number): ChatUnread => ({
  conversationId,
  unreadCount,
  unreadRevision,
})

test.each<[string, known: ChatUnread[], heard: ChatUnread[], answer: ChatUnread[], expected: object]>([
  ['an answer older than the news', [], [unread('a', 3, 7)], [unread('a', 2, 6)], { a: 3 }],
  ['an answer newer than the news', [], [unread('a', 3, 7)], [unread('a', 0, 8)], { a: 0 }],
  ['a conversation too new for the answer', [], [unread('b', 1, 1)], [unread('a', 2, 6)], { a: 2, b: 1 }],
  ['a conversation that is gone', [unread('old', 4, 4)], [], [unread('a', 2, 6)], { a: 2 }],
])('%s', async (_, known, heard, answer, expected) => {
  // Answers the latest request. `refresh()` has to call the fetch at once, or `give` would still
  // belong to the request before.
  let give = (_: ChatUnread[]) => {}
  const messages = new UnreadMessages(() => new Promise(resolve => (give = resolve)))
  const loaded = messages.refresh()
  give(known)
  await loaded
  const refreshed = messages.refresh()
  for (const each of heard) messages.hear(each)
  give(answer)
  await refreshed
  const counts = [...messages.state.value!.values()].map(each => [each.conversationId, each.unreadCount])
  expect(Object.fromEntries(counts)).toEqual(expected)
})
