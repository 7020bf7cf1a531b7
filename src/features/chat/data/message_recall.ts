/*
 * Takes back a message that may have reached the service although the phone doesn't know it. It
 * searches the conversation's pages for the client id together with the member's own id, and
 * deletes what it finds.
 */
import type { JsonObject } from '@/core/json'
import { unlessMissing } from '@/core/network/api_exception'
import { path } from '@/core/network/api_path'
import { findInPages } from '@/core/network/page'
import { serviceClockProvider } from '@/core/network/service_clock'
import type { Recall } from '@/core/outbox/parcel'
import { accountApiClientProvider } from '@/core/providers'
import { family } from '@/platform/container/container'
import { type ChatMessage, readChatMessage } from '../domain/chat_message'
import type { MessageContent } from '../domain/outgoing_message'

/** Looks whether a message has arrived after all: the service keeps the id that it was given here. */
export const messageRecallProvider = family(
  'messageRecall',
  (ref, userId: string): Recall<MessageContent, JsonObject> => {
    const api = ref.watch(accountApiClientProvider(userId))
    const clock = ref.watch(serviceClockProvider)
    return async ({ id, content: { conversationId }, sentAt }) => {
      const messages = path`/chats/${conversationId}/messages`
      const sent = await findInPages<ChatMessage>(
        before => api.getPage(messages, readChatMessage, { query: { before } }),
        ({ clientMessageId, senderId }) => clientMessageId === id && senderId === userId,
        ({ createdAt }) => +createdAt < clock.at(sentAt),
      ).catch(unlessMissing)
      // A message that is already deleted needs no second request.
      if (sent && !sent.deletedAt)
        await api.send('DELETE', path`/chats/${conversationId}/messages/${sent.id}`).catch(unlessMissing)
      // The result is the same whether or not a message was found.
      return undefined
    }
  },
)
