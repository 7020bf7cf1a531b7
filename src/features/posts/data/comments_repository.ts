import type { ApiClient } from '@/core/network/api_client'
import { isMissing } from '@/core/network/api_exception'
import { path } from '@/core/network/api_path'
import { apiClientProvider } from '@/core/providers'
import type { Records } from '@/core/records/records'
import { provider } from '@/platform/container/container'
import { type Comment, readComment, readCommentReaction, readCommentRemoval } from '../domain/comment'
import type { Post } from '../domain/post'
import { postRecordsProvider } from './post_records'

interface Counted {
  readonly postCommentsCount: number | null
}

/** What the service knows of comments, and does with them. Their post learns how many there are. */
export class CommentsRepository {
  constructor(
    private readonly api: ApiClient,
    private readonly posts: Records<Post>,
  ) {}

  /** Newest first. */
  page(postId: string, cursor?: string) {
    return this.api.getPage(path`/posts/${postId}/comments`, readComment, { query: { cursor } })
  }

  /** Oldest first. */
  replies(id: string, cursor?: string) {
    return this.api.getPage(path`/comments/${id}/replies`, readComment, { query: { cursor } })
  }

  delete({ id, postId }: Comment) {
    const remove = async (asked: number) => {
      const read = readCommentRemoval(postId)
      const removal = await this.api.send('DELETE', path`/comments/${id}`, { read })
      this.count(postId, removal, asked)
      return removal
    }
    return this.posts.about(postId, remove, saysPostIsGone)
  }

  setLiked(id: string, liked: boolean) {
    const read = readCommentReaction
    return this.api.send(liked ? 'PUT' : 'DELETE', path`/comments/${id}/like`, { read })
  }

  /** Null: the post is gone. */
  count(postId: string, { postCommentsCount: commentsCount }: Counted, asked = this.posts.moment()) {
    if (commentsCount === null) this.posts.remove([postId], asked)
    else this.posts.settle(postId, { commentsCount }, asked)
  }
}

export const saysPostIsGone = (error: unknown) => isMissing(error) && error.code === 'post_not_found'

/** In the answer to a request about a comment, or to a reply. */
export const saysCommentIsGone = (error: unknown) => isMissing(error) && error.code !== 'post_not_found'

export const commentsRepositoryProvider = provider(
  'commentsRepository',
  ref => new CommentsRepository(ref.watch(apiClientProvider), ref.watch(postRecordsProvider)),
  { keepAlive: true },
)
