import { sessionGenerationProvider } from '@/core/auth/session'
import { Events } from '@/core/events'
import { provider } from '@/platform/container/container'
import type { ChatMessage } from '../domain/chat_message'

/** What the service has just taken from this phone, as it stands in the conversation now. */
export const deliveredMessagesProvider = provider(
  'deliveredMessages',
  ref => {
    ref.watch(sessionGenerationProvider)
    return new Events<ChatMessage>()
  },
  { keepAlive: true },
)
