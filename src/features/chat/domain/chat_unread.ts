import type { Json } from '@/core/json'

export interface ChatUnread {
  readonly conversationId: string
  readonly unreadCount: number
  /** Grows with each change: of two, the greater one is the news. */
  readonly unreadRevision: number
}

export const readChatUnread = (json: Json, conversationId: string): ChatUnread => ({
  conversationId,
  unreadCount: json.integer('unreadCount'),
  unreadRevision: json.integer('unreadRevision'),
})
