import type { Page, Paged } from '@/core/network/page'
import { accountList } from '@/core/paging/account_list'
import { withWaiting } from '@/core/paging/with_waiting'
import { accessNewsProvider } from '@/features/people/data/relations'
import { Controller, controllerFamily, family, type Loaded, type Ref } from '@/platform/container/container'
import {
  type CommentEvent,
  commentEventsProvider,
  commentNewsProvider,
  withNews,
} from '../../data/comment_events'
import { commentsRepositoryProvider } from '../../data/comments_repository'
import type { Comment } from '../../domain/comment'
import { waitingCommentsProvider } from './new_comments'

/** `withWritten`: the comments with one that was just written, at the end where new ones stand, if it belongs here. */
function commentList(
  ref: Ref,
  fetchPage: (cursor?: string) => Promise<Page<Comment>>,
  withWritten: (comments: readonly Comment[], written: Comment) => readonly Comment[],
) {
  const list = accountList<Comment>(
    ref,
    { keyOf: ({ id }) => id, fetchPage },
    accessNewsProvider,
    commentNewsProvider,
  )
  const hear = (event: CommentEvent) => {
    list.update(comments =>
      event.kind === 'written' ? withWritten(comments, event.comment) : withNews(comments, event),
    )
    // Also after changes that are known: comments count their replies, and an answer may be older than the list.
    if (event.kind !== 'changed') list.upkeep.mayHaveChanged()
  }
  ref.onDispose(ref.watch(commentEventsProvider).listen(hear))
  return list
}

/** The comments of a post without their replies, newest first. */
export const topCommentsProvider = controllerFamily('topComments', (ref, postId: string) => {
  const comments = ref.watch(commentsRepositoryProvider)
  return commentList(
    ref,
    cursor => comments.page(postId, cursor),
    (all, written) => (written.postId === postId && written.parentId === undefined ? [written, ...all] : all),
  )
})

/** The replies to a comment, oldest first. */
export const repliesProvider = controllerFamily('replies', (ref, commentId: string) => {
  const comments = ref.watch(commentsRepositoryProvider)
  return commentList(
    ref,
    cursor => comments.replies(commentId, cursor),
    (all, written) => (written.parentId === commentId ? [...all, written] : all),
  )
})

interface Threads {
  /** The comments whose replies the member has asked for. */
  readonly open: ReadonlySet<string>
  /** The member's own comments that the service has confirmed. Their replies show also in threads that are closed. */
  readonly written: readonly Comment[]
  /** The member's own comments that were deleted before their sending was confirmed. */
  readonly unanswered: readonly Comment[]
}

class CommentThreads extends Controller<Threads> {
  constructor() {
    super({ open: new Set(), written: [], unanswered: [] })
  }

  open(commentId: string) {
    this.state = { ...this.state, open: new Set(this.state.open).add(commentId) }
  }

  hear(event: CommentEvent) {
    const { written, unanswered } = this.state
    if (event.kind === 'written') this.state = { ...this.state, written: [...written, event.comment] }
    else this.state = { ...this.state, written: withNews(written, event) }
    const deleted = event.kind === 'removed' ? event.comment : undefined
    if (deleted && !written.some(({ id }) => id === deleted.id))
      this.state = { ...this.state, unanswered: [...unanswered, deleted] }
  }
}

/** Which threads under a post are open: as long as its comments are on the screen. */
export const commentThreadsProvider = controllerFamily('commentThreads', (ref, _postId: string) => {
  const threads = new CommentThreads()
  ref.onDispose(ref.watch(commentEventsProvider).listen(event => threads.hear(event)))
  return threads
})

/** Leads to replies that do not show yet. */
export interface MoreReplies {
  readonly moreOf: Comment
  readonly remaining: number
  readonly isOpen: boolean
}

export type CommentRow = Comment | MoreReplies

export const keyOfRow = (row: CommentRow) => ('moreOf' in row ? `${row.moreOf.id} more` : row.id)

/** The comments of a post with what shows of their threads, one below the other. */
export const commentRowsProvider = family('commentRows', (ref, postId: string): Loaded<Paged<CommentRow>> => {
  const { value, ...rest } = ref.watch(topCommentsProvider(postId))
  const { open, written, unanswered } = ref.watch(commentThreadsProvider(postId))
  const waiting = ref.watch(waitingCommentsProvider(postId))
  const waitingIn = (known: readonly Comment[], parentId?: string) => {
    const arrived = [...known.filter(({ id }) => !written.some(each => each.id === id)), ...unanswered]
    return waiting.filter(each => each.parentId === parentId && !arrived.some(isSameAs(each)))
  }
  if (!value) return withWaiting(rest, waitingIn([]).toReversed())
  const items = value.items.flatMap((comment): CommentRow[] => {
    const isOpen = open.has(comment.id)
    const own = written.filter(({ parentId }) => parentId === comment.id)
    const thread = isOpen || own.length > 0 ? ref.watch(repliesProvider(comment.id)).value : undefined
    const known = inOrder([...withoutGone(own, thread), ...((isOpen && thread?.items) || [])])
    const replies = [...known, ...waitingIn(known, comment.id)]
    const remaining = comment.repliesCount - known.length
    const isComplete = isOpen && thread !== undefined && thread.nextCursor === undefined
    if (remaining <= 0 || isComplete) return [comment, ...replies]
    return [comment, ...replies, { moreOf: comment, remaining, isOpen }]
  })
  return withWaiting({ ...rest, value: { ...value, items } }, waitingIn(value.items).toReversed())
})

/**
 * Whether the service has a waiting comment already, under an id of its own: only the answer to its sending is missing.
 * The phone's clock may be a few minutes off.
 */
const isSameAs =
  (waiting: Comment) =>
  ({ author, text, parentId, createdAt }: Comment) =>
    author.id === waiting.author.id &&
    text === waiting.text &&
    parentId === waiting.parentId &&
    createdAt.getTime() > waiting.createdAt.getTime() - 5 * 60_000

/** The member's own replies without those that were deleted on another phone, as far as the thread tells. */
function withoutGone(own: readonly Comment[], thread: Paged<Comment> | undefined): readonly Comment[] {
  if (!thread) return own
  const { items, nextCursor } = thread
  const isFurtherDown = (id: string) => nextCursor !== undefined && id > (items.at(-1)?.id ?? '')
  return own.filter(({ id }) => isFurtherDown(id) || items.some(each => each.id === id))
}

function inOrder(replies: readonly Comment[]): readonly Comment[] {
  const byId = new Map(replies.map(each => [each.id, each]))
  return [...byId.values()].sort((a, b) => (a.id < b.id ? -1 : 1))
}
