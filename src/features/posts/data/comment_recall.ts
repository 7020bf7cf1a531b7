import { isMissing } from '@/core/network/api_exception'
import { path } from '@/core/network/api_path'
import { findInPages } from '@/core/network/page'
import { serviceClockProvider } from '@/core/network/service_clock'
import { earliest, mayBeMadeOf } from '@/core/outbox/courier_by'
import type { Recall } from '@/core/outbox/parcel'
import { accountApiClientProvider } from '@/core/providers'
import { family } from '@/platform/container/container'
import {
  type Comment,
  type CommentDelivery,
  type NewComment,
  readComment,
  readCommentRemoval,
} from '../domain/comment'

/**
 * The service gives comments their ids, so a comment whose answer was lost is found by its words. Others with these
 * words are told apart: the outbox knows what has become of those before, and lets the next wait until this is settled.
 */
export const commentRecallProvider = family(
  'commentRecall',
  (ref, userId: string): Recall<NewComment, CommentDelivery> => {
    const api = ref.watch(accountApiClientProvider(userId))
    const clock = ref.watch(serviceClockProvider)
    return async (parcel, made) => {
      const { postId, text, replyTo } = parcel.content
      const thread = replyTo && (replyTo.under ?? replyTo.id)
      const place = thread ? path`/comments/${thread}/replies` : path`/posts/${postId}/comments`
      const fetchPage = (cursor?: string) => api.getPage(place, readComment, { query: { cursor } })
      const isSince = ({ createdAt }: Comment) => +createdAt >= earliest(parcel, clock)
      const isMeant = (each: Comment) =>
        each.author.id === userId && each.text === text && mayBeMadeOf(parcel, each, clock)
      // Replies come with the oldest first: an old one doesn't end the search.
      const isTooOld = (each: Comment) => !thread && !isSince(each)
      try {
        const comment = made?.comment ?? (await findInPages(fetchPage, isMeant, isTooOld))
        if (!comment) return undefined
        const read = readCommentRemoval(postId)
        return { comment, ...(await api.send('DELETE', path`/comments/${comment.id}`, { read })) }
      } catch (error) {
        if (isMissing(error)) return undefined
        throw error
      }
    }
  },
)
