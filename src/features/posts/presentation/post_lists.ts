import { present } from '@/core/json'
import { ApiException } from '@/core/network/api_exception'
import { path } from '@/core/network/api_path'
import type { Page } from '@/core/network/page'
import { accountList } from '@/core/paging/account_list'
import type { PagedController } from '@/core/paging/paged_controller'
import { accountValue } from '@/core/values/account_value'
import { LoadedValue } from '@/core/values/loaded_value'
import { accessNewsProvider } from '@/features/people/data/relations'
import { controllerFamily, controllerProvider, type Ref } from '@/platform/container/container'
import { type Feed, feedsProvider } from '../data/feeds'
import { type PostEvent, postEventsProvider } from '../data/post_events'
import { postRecordsProvider } from '../data/post_records'
import { postsRepositoryProvider } from '../data/posts_repository'
import { hasVideo, type Post } from '../domain/post'

type PostList = PagedController<string>

interface Source {
  fetchPage: (cursor?: string) => Promise<Page<string>>
  keptFirstPage?: () => Promise<Page<string> | undefined>
  /** Changes the list after something that the member did. Posts that are gone leave it by themselves. */
  react: (event: PostEvent, list: PostList) => unknown
}

/** A list holds the ids of posts; each view watches the post itself. Which ones it holds depends on relations, too. */
function postList(ref: Ref, { react, ...source }: Source): PostList {
  const list = accountList<string>(ref, { keyOf: id => id, ...source }, accessNewsProvider)
  ref.onDispose(ref.watch(postEventsProvider).listen(event => react(event, list)))
  ref.onDispose(
    ref
      .watch(postRecordsProvider)
      .gone.listen(gone => list.update(ids => ids.filter(id => !gone.includes(id)))),
  )
  return list
}

const without = (list: PostList, postId: string) => list.update(ids => ids.filter(id => id !== postId))
const withFirst = (list: PostList, postId: string) => list.update(ids => [postId, ...ids])

/** How each feed takes what the member does. */
const reactions: Record<Feed, Source['react']> = {
  following: (event, list) => event.kind === 'published' && withFirst(list, event.post.id),
  recommended: (event, list) => {
    if (event.kind === 'published') withFirst(list, event.post.id)
    if (event.kind === 'dismissed') without(list, event.postId)
  },
  reels: (event, list) => event.kind === 'dismissed' && without(list, event.postId),
}

function feedList(ref: Ref, feed: Feed) {
  const feeds = ref.watch(feedsProvider)
  return postList(ref, {
    fetchPage: cursor => feeds.page(feed, cursor),
    keptFirstPage: () => feeds.keptPage(feed),
    react: reactions[feed],
  })
}

/** The posts of those whom the member follows. */
export const followingFeedProvider = controllerProvider('followingFeed', ref => feedList(ref, 'following'), {
  keepAlive: true,
})

/** The videos that the service recommends. */
export const recommendedVideosProvider = controllerProvider('recommendedVideos', ref =>
  feedList(ref, 'reels'),
)

/** What the service has chosen for the member. */
export const recommendedFeedProvider = controllerProvider(
  'recommendedFeed',
  ref => feedList(ref, 'recommended'),
  { keepAlive: true },
)

/** Everybody's posts under one hashtag. */
export const hashtagPostsProvider = controllerFamily('hashtagPosts', (ref, hashtag: string) => {
  const repository = ref.watch(postsRepositoryProvider)
  return postList(ref, {
    fetchPage: cursor => repository.page(path`/posts/hashtag`, present({ cursor, hashtag })),
    // Only the service knows which spellings are the same hashtag, so the list is read again.
    react(event, list) {
      const changes =
        event.kind === 'published'
          ? event.post.hashtags.length > 0
          : event.kind === 'edited' && event.before.hashtags.join(' ') !== event.after.hashtags.join(' ')
      if (changes) list.upkeep.mayHaveChanged()
    },
  })
})

/** Which posts of a profile: all, those with videos, or those of others in which the member is. */
export type ProfilePostsKind = 'posts' | 'videos' | 'tagged'

interface ProfilePostsKey {
  readonly userId: string
  readonly kind: ProfilePostsKind
}

/** Whether the event takes a post off a list of tagged posts: its owner's own tag was removed, not another one. */
const leaves = (
  { userId, kind }: ProfilePostsKey,
  event: PostEvent,
): event is PostEvent & { kind: 'untagged' } =>
  kind === 'tagged' && event.kind === 'untagged' && event.userId === userId

const locationOf = ({ userId, kind }: ProfilePostsKey) =>
  kind === 'tagged' ? path`/users/${userId}/tagged` : path`/users/${userId}/posts`

export const profilePostsProvider = controllerFamily(
  'profilePosts',
  (ref, { userId, kind }: ProfilePostsKey) => {
    const repository = ref.watch(postsRepositoryProvider)
    const from = locationOf({ userId, kind })
    return postList(ref, {
      fetchPage: cursor => repository.page(from, { cursor, videosOnly: kind === 'videos' }),
      react(event, list) {
        if (kind === 'tagged') {
          if (leaves({ userId, kind }, event)) without(list, event.postId)
          if (event.kind === 'edited') list.upkeep.mayHaveChanged()
        } else if (event.kind === 'published' && event.post.author.id === userId) {
          if (kind === 'posts' || hasVideo(event.post)) withFirst(list, event.post.id)
        }
      },
    })
  },
)

export interface PostsFromKey extends ProfilePostsKey {
  /** The post to begin with. */
  readonly postId: string
}

/** What the profile shows already, from this post on in either direction. */
function knownFrom(ref: Ref, { postId, ...profile }: PostsFromKey, towards: 'newer' | 'older') {
  const known = ref.read(profilePostsProvider(profile)).value
  const place = known?.items.indexOf(postId) ?? -1
  if (!known || place < 0) return undefined
  if (towards === 'older') return { ...known, items: known.items.slice(place) }
  return { items: known.items.slice(0, place).reverse() }
}

const belongsTo = ({ userId, kind }: ProfilePostsKey, { author, tags }: Post) =>
  kind === 'tagged' ? tags.some(({ id }) => id === userId) : author.id === userId

/** The posts of a profile from one of them on to the older ones. */
export const postsFromProvider = controllerFamily('postsFrom', (ref, key: PostsFromKey) => {
  const { postId } = key
  const repository = ref.watch(postsRepositoryProvider)
  const posts = ref.watch(postRecordsProvider)
  const from = locationOf(key)
  const known = knownFrom(ref, key, 'older')
  let wasThere = known !== undefined
  /** The post to begin with. When it goes after it was seen, the list stays without it instead of failing. */
  const readFirst = async () => {
    try {
      await repository.read(postId)
      const post = posts.get(postId)
      if (!post || !belongsTo(key, post)) throw new ApiException({ statusCode: 404, code: 'post_not_found' })
      wasThere = true
      return [postId]
    } catch (error) {
      if (wasThere && error instanceof ApiException && error.statusCode === 404) return []
      throw error
    }
  }
  return postList(ref, {
    keptFirstPage: async () => known,
    async fetchPage(cursor) {
      if (cursor !== undefined) return repository.page(from, { cursor })
      const [older, first] = await Promise.all([repository.page(from, { cursor: postId }), readFirst()])
      return { ...older, items: [...first, ...older.items] }
    },
    react: (event, list) => leaves(key, event) && without(list, event.postId),
  })
})

/** The posts of a profile that are newer than one of them, the nearest first. */
export const newerPostsProvider = controllerFamily('newerPosts', (ref, key: PostsFromKey) => {
  const { postId } = key
  const repository = ref.watch(postsRepositoryProvider)
  const from = locationOf(key)
  const known = knownFrom(ref, key, 'newer')
  return postList(ref, {
    keptFirstPage: async () => known,
    fetchPage: (cursor = postId) => repository.page(from, { cursor, newer: true }),
    react(event, list) {
      if (leaves(key, event)) without(list, event.postId)
      const isComplete = list.state.value && list.state.value.nextCursor === undefined
      if (event.kind === 'published' && isComplete && belongsTo(key, event.post))
        list.update(ids => [...ids.filter(id => id !== event.post.id), event.post.id])
    },
  })
})

/** The ids of the pinned posts, at most three, which stand first in the profile. */
export const pinnedPostsProvider = controllerFamily('pinnedPosts', (ref, userId: string) => {
  const repository = ref.watch(postsRepositoryProvider)
  const pinned = new LoadedValue<readonly string[]>(() => repository.pinnedPosts(userId))
  const changes = (event: PostEvent) => event.kind === 'pinned' && event.post.author.id === userId
  ref.onDispose(ref.watch(postEventsProvider).listen(event => changes(event) && pinned.refreshQuietly()))
  ref.onDispose(
    ref
      .watch(postRecordsProvider)
      .gone.listen(gone => pinned.update(ids => ids.filter(id => !gone.includes(id)))),
  )
  return accountValue(ref, pinned, accessNewsProvider)
})

function savedPosts(ref: Ref, videosOnly: boolean) {
  const repository = ref.watch(postsRepositoryProvider)
  return postList(ref, {
    fetchPage: cursor => repository.page(path`/posts/saved`, { cursor, videosOnly }),
    react(event, list) {
      if (event.kind !== 'saved') return
      if (event.saved) list.upkeep.mayHaveChanged()
      else without(list, event.postId)
    },
  })
}

/** The posts that the member has saved; nobody else sees which. */
export const savedPostsProvider = controllerProvider('savedPosts', ref => savedPosts(ref, false))
export const savedVideosProvider = controllerProvider('savedVideos', ref => savedPosts(ref, true))
