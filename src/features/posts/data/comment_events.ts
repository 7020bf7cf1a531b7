import { sessionEvents } from '@/core/auth/session_events'
import type { Comment } from '../domain/comment'

/** What the service has made of what the signed-in member did, for the lists that show comments. */
export type CommentEvent =
  | { readonly kind: 'written'; readonly comment: Comment }
  /** With all replies to it. */
  | { readonly kind: 'removed'; readonly id: string }
  | { readonly kind: 'changed'; readonly id: string; readonly fields: Partial<Comment> }

export const commentEventsProvider = sessionEvents<CommentEvent>('commentEvents')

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
