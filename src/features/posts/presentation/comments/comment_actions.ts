import type { Events } from '@/core/events'
import { Controller, controllerProvider } from '@/platform/container/container'
import { Turns } from '@/platform/time/turns'
import { type CommentEvent, commentEventsProvider } from '../../data/comment_events'
import {
  type CommentsRepository,
  commentsRepositoryProvider,
  saysCommentIsGone,
} from '../../data/comments_repository'
import type { Comment, CommentDelivery } from '../../domain/comment'

/**
 * What the signed-in member does to comments. The state holds, by comment, the hearts that are on their way to the
 * service: they show in place of what the service has said.
 */
export class CommentActions extends Controller<ReadonlyMap<string, boolean>> {
  /** Under each post, one request waits for the one before. */
  readonly #turns = new Turns()
  readonly #running = new Map<string, Promise<void>>()
  /** Comments that are gone: a late answer to their sending brings none back. */
  readonly #gone = new Set<string>()
  readonly #stopListening: () => void

  constructor(
    private readonly comments: CommentsRepository,
    private readonly events: Events<CommentEvent>,
  ) {
    super(new Map())
    this.#stopListening = events.listen(event => event.kind === 'removed' && this.#gone.add(event.id))
  }

  override dispose() {
    this.#stopListening()
  }

  /** Shows a comment that has arrived at the service. */
  written({ comment, parentRepliesCount }: CommentDelivery) {
    if (this.#gone.has(comment.id)) return
    this.#tell({ kind: 'written', comment })
    this.#tellReplies(comment.parentId, parentRepliesCount)
  }

  /** Takes a comment that was deleted out of all lists. */
  removed({ comment, parentRepliesCount }: Pick<CommentDelivery, 'comment' | 'parentRepliesCount'>) {
    this.#tell({ kind: 'removed', id: comment.id, comment })
    this.#tellReplies(comment.parentId, parentRepliesCount)
  }

  delete(comment: Comment): Promise<void> {
    return this.#once(comment.id, comment.postId, async () => {
      try {
        const { parentRepliesCount } = await this.comments.delete(comment)
        this.removed({ comment, parentRepliesCount })
      } catch (error) {
        // An earlier attempt may have deleted the comment, and only its answer was lost.
        if (!saysCommentIsGone(error)) throw error
      }
    })
  }

  /** The heart changes at once. While its request is on its way, another tap does nothing. */
  async toggleLike(comment: Comment) {
    const { id, liked } = comment
    if (this.state.has(id)) return
    this.state = new Map(this.state).set(id, !liked)
    try {
      this.#tell({ kind: 'changed', id, fields: await this.comments.setLiked(comment, !liked) })
    } finally {
      this.state = new Map([...this.state].filter(([each]) => each !== id))
    }
  }

  #tellReplies(parentId: string | null | undefined, repliesCount: number | null) {
    if (parentId == null) return
    // The comment to which the reply belongs has gone meanwhile.
    if (repliesCount === null) this.#tell({ kind: 'removed', id: parentId })
    else this.#tell({ kind: 'changed', id: parentId, fields: { repliesCount } })
  }

  /** After the session has ended, late answers are told to nobody. */
  #tell(event: CommentEvent) {
    if (this.isCurrent) this.events.tell(event)
  }

  #once(name: string, postId: string, work: () => Promise<void>): Promise<void> {
    let running = this.#running.get(name)
    if (!running) {
      running = this.#turns
        .take(postId, async () => {
          if (this.isCurrent) await work()
        })
        .finally(() => this.#running.delete(name))
      this.#running.set(name, running)
    }
    return running
  }
}

export const commentActionsProvider = controllerProvider(
  'commentActions',
  ref => new CommentActions(ref.watch(commentsRepositoryProvider), ref.watch(commentEventsProvider)),
  // What the member tapped is done, also when they leave the page at once.
  { keepAlive: true },
)
