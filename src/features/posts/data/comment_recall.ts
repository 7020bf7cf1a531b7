import type { ApiClient } from '@/core/network/api_client'
import { isMissing } from '@/core/network/api_exception'
import { path } from '@/core/network/api_path'
import { serviceClockProvider } from '@/core/network/service_clock'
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

/** The first that is meant, in all pages of a list; undefined also when its place is gone. */
async function find(
  api: ApiClient,
  { postId, replyTo }: NewComment,
  isMeant: (comment: Comment) => boolean,
  /** Where the newest come first, nothing is to be found below. */
  isTooOld: (comment: Comment) => boolean,
): Promise<Comment | undefined> {
  const thread = replyTo && (replyTo.under ?? replyTo.id)
  const place = thread ? path`/comments/${thread}/replies` : path`/posts/${postId}/comments`
  for (let cursor: string | undefined; ; ) {
    const page = await api.getPage(place, readComment, { query: { cursor } })
    const found = page.items.find(isMeant)
    if (found || page.nextCursor === undefined || (!thread && page.items.some(isTooOld))) return found
    cursor = page.nextCursor
  }
}

/**
 * The service gives comments their ids: one whose answer was lost is found by its words. It is the only one of them
 * that has been written since, as the next of this member waits behind it.
 */
export const commentRecallProvider = family(
  'commentRecall',
  (ref, userId: string): Recall<NewComment, CommentDelivery> => {
    const api = ref.watch(accountApiClientProvider(userId))
    const clock = ref.watch(serviceClockProvider)
    return async ({ content, doubtfulSince, sentAt }, made) => {
      const isSince = ({ createdAt }: Comment) => +createdAt >= clock.at(doubtfulSince ?? sentAt)
      const isMeant = (each: Comment) =>
        each.author.id === userId && each.text === content.text && isSince(each)
      try {
        const comment = made?.comment ?? (await find(api, content, isMeant, each => !isSince(each)))
        if (!comment) return undefined
        const read = readCommentRemoval(content.postId)
        return { comment, ...(await api.send('DELETE', path`/comments/${comment.id}`, { read })) }
      } catch (error) {
        if (isMissing(error)) return undefined
        throw error
      }
    }
  },
)
