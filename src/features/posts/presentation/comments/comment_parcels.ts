/*
 * Describes a comment as a parcel of the outbox: how it is stored and read back, which request
 * sends it, and what follows from its end. Arrived and recalled comments first correct the post's
 * count in the repository, then go through CommentActions, which tells the lists. A refused one
 * gives its words back to the form, unless the post is gone.
 */
import { present } from '@/core/json'
import { countedTexts } from '@/core/l10n/counted_texts'
import { path } from '@/core/network/api_path'
import { courierBy } from '@/core/outbox/courier_by'
import { halfWrittenProvider, readAnswered } from '@/core/outbox/half_written'
import type { ParcelKind } from '@/core/outbox/parcel'
import { provider } from '@/platform/container/container'
import { commentRecallProvider } from '../../data/comment_recall'
import { commentsRepositoryProvider, saysCommentIsGone, saysPostIsGone } from '../../data/comments_repository'
import { type CommentDelivery, type NewComment, readCommentDelivery } from '../../domain/comment'
import { postCommentsLocation } from '../../posts_locations'
import { commentActionsProvider } from './comment_actions'

/** What is being written under a post. */
export const commentWordsProvider = (postId: string) => halfWrittenProvider(`comment/${postId}`)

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
  // Comments and replies under one post share a line: for the post "7" it is "comments 7".
  lineOf: ({ postId }) => `comments ${postId}`,
  courier: courierBy((api, { id: idempotencyKey, content: { postId, text, replyTo } }) =>
    api.send('POST', path`/posts/${postId}/comments`, {
      body: present({ text, replyTo: replyTo?.id }),
      idempotencyKey,
      read: readCommentDelivery,
    }),
  ),
  idOf: ({ comment }) => comment.id,
  recall: commentRecallProvider,
  end: provider('commentsArrived', ref => ({
    // `written` comes last and passes over a comment that is already known to be gone, so a late
    // answer does not show it again.
    arrived({ content: { postId }, doubtfulSince }, delivery, asked) {
      const comments = ref.read(commentsRepositoryProvider)
      // The answer to a repeat may be old, and others have written since.
      if (doubtfulSince) comments.countAnew(postId)
      else comments.count(postId, delivery, asked)
      ref.read(commentActionsProvider.controller).written(delivery)
    },
    // Without a removal there is nothing to count or to take out of the lists.
    recalled({ content: { postId } }, removed) {
      if (!removed) return
      ref.read(commentsRepositoryProvider).count(postId, removed)
      ref.read(commentActionsProvider.controller).removed(removed)
    },
    // With the post gone, its count becomes null and the words are not taken back. Otherwise they
    // return to the form, and the result leads to the comments of the post.
    refused({ content: { postId, text, replyTo }, failure }) {
      if (saysPostIsGone(failure)) {
        ref.read(commentsRepositoryProvider).count(postId, { postCommentsCount: null })
        return {}
      }
      // If the comment answered is gone, the text returns without it, or the next attempt would
      // answer the same missing comment. For a comment that answers none, this stays undefined.
      const isGone = replyTo && saysCommentIsGone(failure)
      if (isGone) ref.read(commentsRepositoryProvider).gone({ id: replyTo.id, postId })
      const words = ref.read(commentWordsProvider(postId).controller)
      words.takeBack({ text, answers: isGone ? undefined : replyTo })
      return { location: postCommentsLocation(postId) }
    },
  })),
}
