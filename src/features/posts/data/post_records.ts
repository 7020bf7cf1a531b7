/*
 * Builds the session's shared store of posts, backed by copies in the phone's local store, with a
 * limit of 500 given to each. It also follows changes in relations, so that blocking a member
 * takes their posts out.
 */
import { buildName } from '@/core/config/app_build'
import { KeptRecords } from '@/core/records/kept_records'
import { Records } from '@/core/records/records'
import { localStoreProvider } from '@/core/storage/account_stores'
import { onRelationChange } from '@/features/people/data/relations'
import { provider } from '@/platform/container/container'
import { type Post, readPost, writePost } from '../domain/post'

/** The current copy of every post that the signed-in member has come across; none of it outlives the session. */
export const postRecordsProvider = provider(
  'postRecords',
  ref => {
    const posts = new Records<Post>(
      {
        groups: [['liked', 'likesCount'], ['commentsCount'], ['sharesCount'], ['savesCount']],
        most: 500,
      },
      new KeptRecords(ref.watch(localStoreProvider), buildName, {
        name: 'post',
        read: readPost,
        write: writePost,
        most: 500,
      }),
    )
    onRelationChange(ref, ({ userId, action }) => {
      // Goes by the author alone: posts by others that merely tag the blocked member stay. Actions
      // other than a block leave the records as they are.
      if (action === 'block') posts.remove(posts.idsOf(({ author }) => author.id === userId))
    })
    return posts
  },
  { keepAlive: true },
)
