/*
 * Checks that a deletion reaches both places where the phone keeps a message, its conversation's
 * entries and the list of chats, and that a late copy with the old words can't bring them back. A
 * map stands in for the phone's storage, so the test can search everything that was written.
 */
import { expect, test } from 'vitest'
import { Json, type JsonObject } from '@/core/json'
import { KeptChats } from './kept_chats'

test('a deleted message leaves no words on the phone, whatever older copy of it is still read', async () => {
  const stored = new Map<string, JsonObject>()
  const kept = new KeptChats(
    {
      keptAnswer: async (key, read) => (stored.has(key) ? read(Json.of(stored.get(key))) : undefined),
      keepAnswer: async (key, answer) => void stored.set(key, answer),
    },
    { get: () => undefined, put() {}, change() {} },
  )
  const written = (id: string) => ({
    id,
    conversationId: 'chat',
    senderId: 'me',
    clientMessageId: `phone ${id}`,
    createdAt: '2026-01-01T00:00:00Z',
    updatedAt: '2026-01-01T00:00:00Z',
    text: `Words of ${id}`,
  })
  kept.hearMessage(written('1'))
  kept.hearMessage(written('2'))
  kept.conversations.hear([
    {
      id: 'chat',
      unreadCount: 0,
      unreadRevision: 1,
      canMessage: true,
      canCall: true,
      lastMessage: written('2'),
    },
  ])
  kept.hearDeletion('chat', '2')
  const onPhone = () => JSON.stringify([...stored.values()])
  // In the conversation, and in the list of all.
  await expect.poll(() => onPhone().match(/deletedAt/g)).toHaveLength(2)
  expect(onPhone()).not.toContain('Words of 2')
  // This copy has the same updatedAt as the emptied one, which must win all the same.
  kept.hearMessage(written('2'))
  kept.hearMessage(written('3'))
  await expect.poll(async () => (await kept.messages('chat')).length).toBe(3)
  // An emptied message has no text, so it shows up here as the time of its deletion.
  const texts = (await kept.messages('chat')).map(({ text, deletedAt }) => text ?? deletedAt?.getTime())
  expect(texts).toEqual(['Words of 3', expect.any(Number), 'Words of 1'])
})
