import { path } from '@/core/network/api_path'
import type { Page } from '@/core/network/page'
import { accountList } from '@/core/paging/account_list'
import type { PagedController } from '@/core/paging/paged_controller'
import { asyncFamily, controllerFamily, controllerProvider, type Ref } from '@/platform/container/container'
import { type Feed, feedsProvider } from '../data/feeds'
import { type PostEvent, postEventsProvider } from '../data/post_events'
import { postsRepositoryProvider } from '../data/posts_repository'
import { hasVideo } from '../domain/post'

type PostList = PagedController<string>

interface Source {
  fetchPage: (cursor?: string) => Promise<Page<string>>
  keptFirstPage?: () => Promise<Page<string> | undefined>
  /** What happens to the list besides that deleted posts go. */
  react: (event: PostEvent, list: PostList) => unknown
}

/** A list of posts holds their ids; each view watches the post itself. */
function postList(ref: Ref, { react, ...source }: Source): PostList {
  const list = accountList<string>(ref, { keyOf: id => id, ...source })
  const hear = (event: PostEvent) =>
    event.kind === 'deleted' ? without(list, event.post.id) : react(event, list)
  ref.onDispose(ref.watch(postEventsProvider).listen(hear))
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

/** Which posts of a profile: all, those with videos, or those of others in which the member is. */
export type ProfilePostsKind = 'posts' | 'videos' | 'tagged'

interface ProfilePostsKey {
  readonly userId: string
  readonly kind: ProfilePostsKind
}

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
          if (event.kind === 'untagged' && event.userId === userId) without(list, event.postId)
        } else if (event.kind === 'published' && event.post.author.id === userId) {
          if (kind === 'posts' || hasVideo(event.post)) withFirst(list, event.post.id)
        }
      },
    })
  },
)

interface PostsFromKey extends ProfilePostsKey {
  /** The first of them. */
  readonly postId: string
}

/** The posts of a profile from one of them on to the older ones. What the profile has loaded shows at once. */
export const postsFromProvider = controllerFamily(
  'postsFrom',
  (ref, { postId, ...profile }: PostsFromKey) => {
    const repository = ref.watch(postsRepositoryProvider)
    const from = locationOf(profile)
    const known = ref.read(profilePostsProvider(profile)).value
    const place = known?.items.indexOf(postId) ?? -1
    return postList(ref, {
      async keptFirstPage() {
        return known && place >= 0 ? { ...known, items: known.items.slice(place) } : undefined
      },
      async fetchPage(cursor) {
        if (cursor !== undefined) return repository.page(from, { cursor })
        const [older] = await Promise.all([
          repository.page(from, { cursor: postId }),
          repository.read(postId),
        ])
        return { ...older, items: [postId, ...older.items] }
      },
      react(event, list) {
        if (profile.kind === 'tagged' && event.kind === 'untagged') without(list, event.postId)
      },
    })
  },
)

/** At most three, which stand first in the profile. */
export const pinnedPostsProvider = asyncFamily('pinnedPosts', async (ref, userId: string) => {
  const changes = (event: PostEvent) =>
    (event.kind === 'pinned' || event.kind === 'deleted') && event.post.author.id === userId
  ref.onDispose(ref.watch(postEventsProvider).listen(event => changes(event) && ref.invalidateSelf()))
  return ref.watch(postsRepositoryProvider).pinnedPosts(userId)
})

/** Those that the member has saved; nobody else sees them. */
export const savedPostsProvider = controllerProvider('savedPosts', ref => {
  const repository = ref.watch(postsRepositoryProvider)
  return postList(ref, {
    fetchPage: cursor => repository.page(path`/posts/saved`, { cursor }),
    react(event, list) {
      if (event.kind !== 'saved') return
      if (event.saved) list.upkeep.mayHaveChanged()
      else without(list, event.postId)
    },
  })
})
