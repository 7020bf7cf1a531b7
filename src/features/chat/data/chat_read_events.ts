import { realtimeEvents } from '@/core/realtime/realtime_events'
import { readChatRead } from '../domain/message_push'

/** Somebody has read a conversation up to a message: the member too, perhaps on another phone. */
export const chatReadEventsProvider = realtimeEvents('chatReadEvents', {
  'chat:read': json => ({ userId: json.text('userId'), ...readChatRead(json) }),
})
