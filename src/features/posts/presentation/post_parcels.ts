/*
 * Tells the outbox how to handle a post: how its parcel is stored, sent and recalled, and what
 * follows when it ends. Sending passes the media ids and words along with an idempotency key. A
 * recall looks through the user's posts for the one that holds the parcel's media. Arrival and
 * recall both end in the post actions, which the rest of the app shares.
 */
import { countedTexts } from '@/core/l10n/counted_texts'
import { path } from '@/core/network/api_path'
import { findInPages } from '@/core/network/page'
import type { ParcelKind } from '@/core/outbox/parcel'
import {
  type Publishing,
  publishingCourier,
  publishingRecall,
  readPublishing,
  showOwnCopies,
  writePublishing,
} from '@/features/media/data/publishing'
import { provider } from '@/platform/container/container'
import { type Post, readPost } from '../domain/post'
import { wordsOf } from '../domain/post_words'
import { newPostLocation } from '../posts_locations'
import { postActionsProvider } from './post_actions'

export const postParcels: ParcelKind<Publishing, Post> = {
  name: 'post',
  counted: { en: countedTexts.en.posts, ru: countedTexts.ru.posts },
  read: readPublishing,
  write: writePublishing,
  courier: publishingCourier('postCourier', (api, mediaIds, words, idempotencyKey) =>
    api.send('POST', path`/posts`, {
      body: { mediaIds, ...wordsOf(words) },
      idempotencyKey,
      read: readPost,
    }),
  ),
  recall: publishingRecall(
    async (api, userId, { isIt, isTooOld }) => {
      // The cursor is undefined for the first page.
      const fetchPage = (cursor?: string) =>
        api.getPage(path`/users/${userId}/posts`, readPost, { query: { cursor } })
      return findInPages(fetchPage, ({ media }) => media.some(isIt), isTooOld)
    },
    ({ id }) => path`/posts/${id}`,
  ),
  end: provider('postsArrived', ref => ({
    arrived(parcel, post, asked) {
      showOwnCopies(parcel, post.media)
      ref.read(postActionsProvider).published(post, asked)
    },
    // Nothing is removed when the recall ended without a post.
    recalled: (_, post) => post && ref.read(postActionsProvider).removed(post),
    refused: () => ({ location: newPostLocation(), stays: true }),
  })),
  arrivedText: { en: 'Your post has been shared', ru: 'Публикация готова' },
}
