import { sessionEvents } from '@/core/auth/session_events'
import type { ChatMessage } from '../domain/chat_message'

/** What the service has just taken from this phone, as it stands in the conversation now. */
export const deliveredMessagesProvider = sessionEvents<ChatMessage>('deliveredMessages')
