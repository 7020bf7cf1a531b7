import type { ApiClient } from '@/core/network/api_client'
import { isMissing } from '@/core/network/api_exception'
import { path } from '@/core/network/api_path'
import { apiClientProvider, ownApiClientProvider } from '@/core/providers'
import type { Records } from '@/core/records/records'
import { localStoreProvider } from '@/core/storage/account_stores'
import { provider } from '@/platform/container/container'
import { type Comment, readComment, readCommentReaction, readCommentRemoval } from '../domain/comment'
import type { Post } from '../domain/post'
import { CommentSubmissions } from './comment_submissions'
import { postRecordsProvider } from './post_records'

/** What the service knows of comments, and does with them. Their post learns how many there are. */
export class CommentsRepository {
  constructor(
    private readonly api: ApiClient,
    private readonly submissions: CommentSubmissions,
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

  send(postId: string, text: string, replyTo?: string) {
    return this.#count(postId, () => this.submissions.submit(postId, text, replyTo))
  }

  delete({ id, postId }: Comment) {
    const read = readCommentRemoval(postId)
    return this.#count(postId, () => this.api.send('DELETE', path`/comments/${id}`, { read }))
  }

  setLiked(id: string, liked: boolean) {
    const read = readCommentReaction
    return this.api.send(liked ? 'PUT' : 'DELETE', path`/comments/${id}/like`, { read })
  }

  #count<T extends { readonly postCommentsCount: number | null }>(
    postId: string,
    change: () => Promise<T>,
  ): Promise<T> {
    const count = async (asked: number) => {
      const outcome = await change()
      const { postCommentsCount } = outcome
      if (postCommentsCount === null) this.posts.remove([postId], asked)
      else this.posts.settle(postId, { commentsCount: postCommentsCount }, asked)
      return outcome
    }
    return this.posts.about(postId, count, saysPostIsGone)
  }
}

const saysPostIsGone = (error: unknown) => isMissing(error) && error.code === 'post_not_found'

/** In the answer to a request about a comment, or to a reply. */
export const saysCommentIsGone = (error: unknown) => isMissing(error) && error.code !== 'post_not_found'

export const commentsRepositoryProvider = provider(
  'commentsRepository',
  ref => {
    const api = ref.watch(apiClientProvider)
    const submissions = new CommentSubmissions(ref.watch(ownApiClientProvider), ref.watch(localStoreProvider))
    return new CommentsRepository(api, submissions, ref.watch(postRecordsProvider))
  },
  { keepAlive: true },
)
