import { sessionEvents } from '@/core/auth/session_events'
import type { ChatMessage } from '../domain/chat_message'

interface DeliveredMessage {
  /** As it stood in the conversation. */
  readonly message: ChatMessage
  /** The moment before it left. */
  readonly asked: number
}

/** What the service has just taken from this phone. */
export const deliveredMessagesProvider = sessionEvents<DeliveredMessage>('deliveredMessages')
