import { sessionEvents } from '@/core/auth/session_events'
import { Events } from '@/core/events'
import { realtimeEvents } from '@/core/realtime/realtime_events'
import { provider } from '@/platform/container/container'
import type { Comment } from '../domain/comment'

/** What the service has made of what the signed-in member did, for the lists that show comments. */
export type CommentEvent =
  | { readonly kind: 'written'; readonly comment: Comment }
  /** All replies go, too. `comment` is there when it was deleted on this phone. */
  | { readonly kind: 'removed'; readonly id: string; readonly comment?: Comment }
  | { readonly kind: 'changed'; readonly id: string; readonly fields: Partial<Comment> }

export const commentEventsProvider = sessionEvents<CommentEvent>('commentEvents')

const inboxProvider = realtimeEvents('commentsInInbox', {
  'notification:inbox_v3_received': json => json.object('notification').optional.text('commentId'),
})

/** Others have done something under a post that concerns the member. For `keepTrue`. */
export const commentNewsProvider = provider('commentNews', ref => {
  const news = new Events<void>()
  ref.onDispose(ref.watch(inboxProvider).listen(comment => comment !== undefined && news.tell()))
  return news
})

/** What happened to comments that are there already. */
export function withNews(comments: readonly Comment[], event: CommentEvent): readonly Comment[] {
  switch (event.kind) {
    case 'written':
      return comments
    case 'removed':
      return comments.filter(({ id, parentId }) => id !== event.id && parentId !== event.id)
    case 'changed':
      return comments.map(each => (each.id === event.id ? { ...each, ...event.fields } : each))
  }
}
