import type { Events } from '@/core/events'
import type { ApiClient } from '@/core/network/api_client'
import { isMissing } from '@/core/network/api_exception'
import { path } from '@/core/network/api_path'
import { apiClientProvider } from '@/core/providers'
import type { Records } from '@/core/records/records'
import { readConnection } from '@/features/people/domain/relationship'
import { provider } from '@/platform/container/container'
import { type Comment, readComment, readCommentReaction, readCommentRemoval } from '../domain/comment'
import type { Post } from '../domain/post'
import { type CommentEvent, commentEventsProvider } from './comment_events'
import { postRecordsProvider } from './post_records'
import { postsRepositoryProvider } from './posts_repository'

interface Counted {
  readonly postCommentsCount: number | null
}

interface Place {
  readonly id: string
  readonly postId?: string
}

/** What the service knows of comments, and does with them. Their post learns how many there are. */
export class CommentsRepository {
  constructor(
    private readonly api: ApiClient,
    private readonly posts: Records<Post>,
    private readonly events: Events<CommentEvent>,
    private readonly readPost: (id: string) => Promise<void>,
  ) {}

  /** The comments of a post, the newest first. */
  page(postId: string, cursor?: string) {
    const ask = () => this.api.getPage(path`/posts/${postId}/comments`, readComment, { query: { cursor } })
    return this.posts.about(postId, ask)
  }

  /** The replies to a comment, the oldest first. */
  replies(id: string, cursor?: string) {
    const ask = () => this.api.getPage(path`/comments/${id}/replies`, readComment, { query: { cursor } })
    return this.#about({ id }, ask)
  }

  likers(id: string, cursor?: string) {
    const ask = () => this.api.getPage(path`/comments/${id}/likes`, readConnection, { query: { cursor } })
    return this.#about({ id }, ask)
  }

  delete(comment: Comment) {
    const { id, postId } = comment
    const remove = async (asked: number) => {
      const read = readCommentRemoval(postId)
      const removal = await this.api.send('DELETE', path`/comments/${id}`, { read })
      this.count(postId, removal, asked)
      return removal
    }
    return this.#about(comment, () => this.posts.about(postId, remove, saysPostIsGone))
  }

  setLiked(comment: Comment, liked: boolean) {
    const method = liked ? 'PUT' : 'DELETE'
    const read = readCommentReaction
    return this.#about(comment, () => this.api.send(method, path`/comments/${comment.id}/like`, { read }))
  }

  /** For a comment of which the service says that it is gone. */
  gone({ id, postId }: Place) {
    this.events.tell({ kind: 'removed', id })
    // Somebody else has deleted the comment, so the post's count has changed, too.
    if (postId !== undefined) this.countAnew(postId)
  }

  countAnew(postId: string) {
    void this.readPost(postId).catch(() => {})
  }

  /** Gives the post its new number of comments; null means that the post is gone. */
  count(postId: string, { postCommentsCount: commentsCount }: Counted, asked = this.posts.moment()) {
    if (commentsCount === null) this.posts.remove([postId], asked)
    else this.posts.settle(postId, { commentsCount }, asked)
  }

  /** Every request about one comment goes through here: if the service doesn't know it, all lists let it go. */
  async #about<A>(comment: Place, request: () => Promise<A>): Promise<A> {
    try {
      return await request()
    } catch (error) {
      if (saysCommentIsGone(error)) this.gone(comment)
      throw error
    }
  }
}

export const saysPostIsGone = (error: unknown) => isMissing(error) && error.code === 'post_not_found'

/** Only for answers to requests about a comment: there, any other "not found" means the comment itself. */
export const saysCommentIsGone = (error: unknown) => isMissing(error) && error.code !== 'post_not_found'

export const commentsRepositoryProvider = provider(
  'commentsRepository',
  ref => {
    const posts = ref.watch(postsRepositoryProvider)
    return new CommentsRepository(
      ref.watch(apiClientProvider),
      ref.watch(postRecordsProvider),
      ref.watch(commentEventsProvider),
      id => posts.read(id),
    )
  },
  { keepAlive: true },
)
