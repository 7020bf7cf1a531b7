import { userActionsProvider } from '@/core/errors/user_actions'
import { present } from '@/core/json'
import { countedTexts } from '@/core/l10n/counted_texts'
import { path } from '@/core/network/api_path'
import { courierBy } from '@/core/outbox/courier_by'
import { type Answered, halfWrittenProvider, readAnswered } from '@/core/outbox/half_written'
import type { ParcelKind } from '@/core/outbox/parcel'
import { provider } from '@/platform/container/container'
import { commentsRepositoryProvider, saysCommentIsGone, saysPostIsGone } from '../../data/comments_repository'
import { type CommentDelivery, readCommentDelivery } from '../../domain/comment'
import { postCommentsLocation } from '../../posts_locations'
import { commentActionsProvider } from './comment_actions'

export interface NewComment {
  readonly postId: string
  readonly text: string
  readonly replyTo?: Answered | undefined
}

/** What is being written under a post. */
export const commentWordsProvider = (postId: string) => halfWrittenProvider(`comment/${postId}`)

export const lineOf = (postId: string) => `comments ${postId}`

export const commentParcels: ParcelKind<NewComment, CommentDelivery> = {
  name: 'comment',
  counted: { en: countedTexts.en.comments, ru: countedTexts.ru.comments },
  read: json =>
    present({
      postId: json.text('postId'),
      text: json.text('text'),
      replyTo: json.optional.object('replyTo', readAnswered),
    }),
  write: comment => ({ ...comment }),
  courier: courierBy((api, { id: idempotencyKey, content: { postId, text, replyTo } }) =>
    api.send('POST', path`/posts/${postId}/comments`, {
      body: present({ text, replyTo: replyTo?.id }),
      idempotencyKey,
      read: readCommentDelivery,
    }),
  ),
  end: provider('commentsArrived', ref => ({
    arrived({ content }, delivery, asked) {
      ref.read(commentsRepositoryProvider).count(content.postId, delivery, asked)
      ref.read(commentActionsProvider.controller).written(delivery)
    },
    withdrawn(_, { comment }) {
      const actions = ref.read(commentActionsProvider.controller)
      void ref.read(userActionsProvider).runUserAction(() => actions.delete(comment))
    },
    refused({ content: { postId, text, replyTo }, failure }) {
      if (saysPostIsGone(failure)) {
        ref.read(commentsRepositoryProvider).count(postId, { postCommentsCount: null })
        return {}
      }
      const isGone = replyTo && saysCommentIsGone(failure)
      if (isGone) ref.read(commentsRepositoryProvider).gone({ id: replyTo.id, postId })
      const words = ref.read(commentWordsProvider(postId).controller)
      words.takeBack({ text, answers: isGone ? undefined : replyTo })
      return { location: postCommentsLocation(postId) }
    },
  })),
}
