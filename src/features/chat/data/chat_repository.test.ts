/*
 * Drives markRead against a scripted network and checks which unread count the kept chats end up
 * with, and how often the conversation is asked for. Each case starts from two unread messages at
 * revision 2, and the service's state afterwards has revision 3. With a live line that state is
 * heard while the POST is still under way, so markRead sees a changed revision and asks for
 * nothing more.
 */
import { expect, test, vi } from 'vitest'
import { collectReports, secretsOf } from '@/core/auth/testing'
import { startPhone } from '@/core/testing'
import { override } from '@/platform/container/container'
import { fetchProvider } from '@/platform/http/fetch_transport'
import { ScriptedNetwork } from '@/platform/http/scripted_network'
import { chatRepositoryProvider } from './chat_repository'
import { keptChatsProvider } from './kept_chats'

/** Boris wrote 1 and 2, and Anna has answered with 3. */
const conversation = (unreadCount: number, unreadRevision: number) => ({
  ...{ id: 'chat', unreadCount, unreadRevision, canMessage: true, canCall: true },
  peer: { id: 'boris', displayName: 'Boris', isVerified: false, hasTavoPlus: false },
  lastMessage: {
    ...{ id: '3', conversationId: 'chat', senderId: 'anna', clientMessageId: 'phone 3', text: 'My answer' },
    ...{ createdAt: '2026-01-01T00:00:00Z', updatedAt: '2026-01-01T00:00:00Z' },
  },
})

test.each<[string, messageId: string, hasLine: boolean, unread: number, asks: number]>([
  ['what came before the own answer stays unread', '1', true, 1, 0],
  ['… also without a live line', '1', false, 1, 1],
  ['nothing is unread once the last one was read', '2', false, 0, 1],
])('%s', async (_, messageId, hasLine, unread, asks) => {
  collectReports()
  // Reading up to 1 leaves only 2 unread: the last message, 3, is Anna's own.
  const after = conversation(messageId === '1' ? 1 : 0, 3)
  const network = new ScriptedNetwork(({ url }) => {
    if (!url.endsWith('/read')) return { body: after }
    // The event of a reading comes before its answer.
    if (hasLine) scope.read(keptChatsProvider).conversations.hear([after])
    return 200
  })
  const { scope, session } = startPhone(
    await secretsOf('anna'),
    override(fetchProvider, () => network.fetch),
  )
  await vi.waitFor(() => expect(session.state.phase).toBe('signedIn'))
  const { conversations } = scope.read(keptChatsProvider)
  // markRead compares the revision before and after its request, so this copy must be known first.
  // Without it, nothing would be asked for when there is no live line.
  conversations.hear([conversation(2, 2)])
  await scope.read(chatRepositoryProvider).markRead('chat', messageId)
  expect(conversations.get('chat')?.unreadCount).toBe(unread)
  // The POST ends in /read, so this counts only requests for the conversation itself.
  expect(network.requests.filter(({ url }) => url.endsWith('/chats/chat'))).toHaveLength(asks)
})
