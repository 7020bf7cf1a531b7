import { sessionEvents } from '@/core/auth/session_events'
import type { ChatMessage } from '../domain/chat_message'

interface DeliveredMessage {
  /** The message as the service has it. */
  readonly message: ChatMessage
  /** A moment before the message was sent. */
  readonly asked: number
}

/** What the service has just taken from this phone. */
export const deliveredMessagesProvider = sessionEvents<DeliveredMessage>('deliveredMessages')
