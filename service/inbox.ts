/*
 * Two routes read a member's unread counts from maps keyed by member id; a member without an entry
 * gets a count of 0 or an empty list, not an error.
 */
import type { FastifyInstance } from 'fastify'
import type { World } from './world'

/** What waits unread, for the badges. */
export class Inbox {
  readonly notifications = new Map<string, number>()
  readonly conversations = new Map<
    string,
    { conversationId: string; unreadCount: number; unreadRevision: number }[]
  >()
}

export function inboxRoutes(v1: FastifyInstance, { inbox }: World) {
  v1.get('/notifications/unread', async ({ memberId }) => ({ count: inbox.notifications.get(memberId) ?? 0 }))
  v1.get('/chats/unread', async ({ memberId }) => ({
    conversations: inbox.conversations.get(memberId) ?? [],
  }))
}
