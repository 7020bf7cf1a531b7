import type { Json } from '@/core/json'

export interface Unread {
  readonly unreadCount: number
  /** Grows with each change at the service: of two, the greater one is the news. */
  readonly unreadRevision: number
}

export interface ChatUnread extends Unread {
  readonly conversationId: string
}

export const readChatUnread = (json: Json, conversationId: string): ChatUnread => ({
  conversationId,
  unreadCount: json.integer('unreadCount'),
  unreadRevision: json.integer('unreadRevision'),
})
