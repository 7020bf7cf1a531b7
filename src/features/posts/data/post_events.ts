import { sessionEvents } from '@/core/auth/session_events'
import type { Post } from '../domain/post'

/** What the signed-in member did to a post, for the lists that it is in or belongs to. */
export type PostEvent =
  | { readonly kind: 'published' | 'deleted' | 'pinned'; readonly post: Post }
  | { readonly kind: 'edited'; readonly before: Post; readonly after: Post }
  | { readonly kind: 'saved'; readonly postId: string; readonly saved: boolean }
  | { readonly kind: 'untagged'; readonly postId: string; readonly userId: string }
  /** The member is not interested in the post. */
  | { readonly kind: 'dismissed'; readonly postId: string }

export const postEventsProvider = sessionEvents<PostEvent>('postEvents')
