/*
 * Makes the feed a paged list over a kept resource, where every entry is read as a post and known
 * by the post's id.
 */
import { path } from '@/core/network/api_path'
import { accountList, keptResource } from '@/core/paging/account_list'
import { controllerProvider } from '@/platform/container/container'
import { readPost } from '../domain/post'

/** The posts of those whom the member follows. */
export const followingFeedProvider = controllerProvider('followingFeed', ref =>
  accountList(ref, {
    ...keptResource(ref, path`/feed/following`, readPost, 'feed.following'),
    keyOf: post => post.id,
  }),
)
