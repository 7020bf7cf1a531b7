import { FormatError, type Json, present } from '@/core/json'
import type { Answered } from '@/core/outbox/half_written'
import { readUserSummary, type UserSummary } from '@/features/people/domain/user_summary'

export interface Comment {
  /** Of two replies, the later one has the greater id. */
  readonly id: string
  readonly postId: string
  readonly author: UserSummary
  readonly text: string
  readonly createdAt: Date
  /** By the signed-in member. */
  readonly canDelete: boolean
  readonly likesCount: number
  /** By the signed-in member. */
  readonly liked: boolean
  /** Of a reply: the comment that its thread is under. */
  readonly parentId?: string
  /** Always 0 for a reply. */
  readonly repliesCount: number
  /** The service doesn't have it yet. */
  readonly isWaiting?: boolean
}

/** What a member has written under a post, until the service has it. */
export interface NewComment {
  readonly postId: string
  readonly text: string
  readonly replyTo?: Answered | undefined
}

export function readComment(json: Json): Comment {
  const parentId = json.optional.text('parentId')
  return present({
    id: json.text('id'),
    postId: json.text('postId'),
    author: json.object('author', readUserSummary),
    text: json.text('text'),
    createdAt: json.time('createdAt'),
    canDelete: json.boolean('canDelete'),
    likesCount: json.integer('likesCount'),
    liked: json.boolean('liked'),
    parentId,
    repliesCount: parentId === undefined ? json.integer('repliesCount') : 0,
  })
}

/** How many comments there are after one has come or gone; null where the post or the thread is gone itself. */
interface CommentCounts {
  readonly postCommentsCount: number | null
  readonly parentRepliesCount: number | null
}

export interface CommentDelivery extends CommentCounts {
  readonly comment: Comment
}

export function readCommentDelivery(json: Json): CommentDelivery {
  const comment = readComment(json)
  return {
    comment,
    postCommentsCount: json.integer('postCommentsCount'),
    parentRepliesCount: comment.parentId === undefined ? null : json.integer('parentRepliesCount'),
  }
}

export interface CommentRemoval extends CommentCounts {
  readonly parentId: string | null
}

export const readCommentRemoval =
  (postId: string) =>
  (json: Json): CommentRemoval => {
    if (json.text('postId') !== postId) throw new FormatError('Comment removal post mismatch')
    const count = (key: string) =>
      json.value(key, 'integer or null', value =>
        value === null || Number.isSafeInteger(value) ? (value as number | null) : undefined,
      )
    return {
      parentId: json.value('parentId', 'text or null', value =>
        value === null || typeof value === 'string' ? value : undefined,
      ),
      postCommentsCount: count('postCommentsCount'),
      parentRepliesCount: count('parentRepliesCount'),
    }
  }

export interface CommentReaction {
  readonly likesCount: number
  readonly liked: boolean
}

export const readCommentReaction = (json: Json): CommentReaction => ({
  likesCount: json.integer('likesCount'),
  liked: json.boolean('liked'),
})
