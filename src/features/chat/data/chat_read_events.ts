import { newsEvents } from '@/core/push/news_line'
import { readChatRead } from '../domain/message_push'

/** Somebody has read a conversation up to a message: the member too, perhaps on another phone. */
export const chatReadEventsProvider = newsEvents('chatReadEvents', {
  'chat:read': json => ({ userId: json.text('userId'), ...readChatRead(json) }),
})
