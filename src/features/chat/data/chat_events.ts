import type { Reader } from '@/core/json'
import { newsEvents } from '@/core/push/news_line'
import { realtimeEvents } from '@/core/realtime/realtime_events'
import { type ChatMessage, readChatMessage } from '../domain/chat_message'

/** What is said in conversations; of the conversations themselves `Conversations` tells. */
export type ChatEvent =
  /** New, corrected or deleted. */
  | { readonly kind: 'message'; readonly conversationId: string; readonly message: ChatMessage }
  | { readonly kind: 'deleted'; readonly conversationId: string; readonly messageId: string }
  | { readonly kind: 'typing'; readonly conversationId: string }

const readMessageEvent = (json: Parameters<typeof readChatMessage>[0]): ChatEvent => {
  const message = json.object('message', readChatMessage)
  return { kind: 'message', conversationId: message.conversationId, message }
}

const changes: Record<string, Reader<ChatEvent>> = {
  'message:updated': readMessageEvent,
  'message:deleted': json => ({
    kind: 'deleted',
    conversationId: json.text('conversationId'),
    messageId: json.text('messageId'),
  }),
}

/** What became of messages, for whoever announces them. */
export const messageChangesProvider = newsEvents('messageChanges', changes)

export const chatEventsProvider = realtimeEvents<ChatEvent>('chatEvents', {
  ...changes,
  'message:new': readMessageEvent,
  // The service tells it to the other one only, so nobody need compare who it was.
  'chat:typing': json => {
    json.text('userId')
    return { kind: 'typing', conversationId: json.text('conversationId') }
  },
})
