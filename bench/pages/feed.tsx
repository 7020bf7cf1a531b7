// A feed of 1,000 posts in the app's own list, for the figures of ../feed.ts.
import '@/app/theme/theme.css'
import { createRoot } from 'react-dom/client'
import { PagedView } from '@/app/widgets/paged/paged_view'
import { appConfigProvider } from '@/core/config/app_config'
import { serverConfigPartsProvider } from '@/core/config/server_config'
import { appLocaleProvider } from '@/core/l10n/localizations'
import { PagedController } from '@/core/paging/paged_controller'
import type { VisualMedia } from '@/features/media/domain/visual_media'
import { postRecordsProvider } from '@/features/posts/data/post_records'
import type { Post } from '@/features/posts/domain/post'
import { signalLimitsProvider } from '@/features/posts/domain/signal_limits'
import { PostCard } from '@/features/posts/presentation/post_card'
import { controllerProvider, createScope, override } from '@/platform/container/container'
import { ScopeProvider, useOperations, useWatch } from '@/platform/container/react'
import { Navigator } from '@/platform/navigation/navigator'
import { route } from '@/platform/navigation/page'
import { Stack } from '@/platform/navigation/stack'
import { wait } from '@/platform/time/timers'
import { clips, photos, portraits } from '../../service/content'

const words = 'A quiet evening by the river, the lights of the town on the water, and nobody in a hurry. '
/**
 * Taken in turn by the post's number, starting again after the last portrait.
 */
const pictures = [...photos, ...portraits]
/** With "?videos", every third post is a video. */
const hasVideos = new URLSearchParams(location.search).has('videos')

/**
 * With videos, posts 0, 3, 6 and so on get a clip, the others a picture. The number after "?"
 * makes each address different although the files repeat, so the browser cannot reuse what it
 * loaded for another post.
 */
function mediaOf(n: number): VisualMedia {
  const { file, width, height, blurhash } = pictures[n % pictures.length]!
  if (!hasVideos || n % 3)
    return { kind: 'image', id: String(n), url: `/${file}?${n}`, width, height, blurhash }
  const { poster, durationMs, ...clip } = clips[n % clips.length]!
  const url = `/${clip.file}?${n}`
  return { ...clip, kind: 'video', id: String(n), url, thumbnailUrl: `/${poster}?${n}`, durationMs }
}

/**
 * Everything follows from `n`, with nothing random and a fixed date, so each run lays out the same
 * feed. The caption's length varies from 20 to 219 characters: post 1 gets 57, post 6 gets 42.
 * Three repeats of the 90 characters are enough for the longest.
 */
function postOf(n: number): Post {
  return {
    id: String(n),
    author: {
      id: String(n % 50),
      displayName: `Member ${n % 50}`,
      isVerified: n % 7 === 0,
      avatar: { url: `/${portraits[n % portraits.length]!.file}` },
      hasTavoPlus: false,
    },
    // Each post brings a picture of its own, which has to be loaded and decoded.
    media: [mediaOf(n)],
    caption: words.repeat(3).slice(0, 20 + ((n * 37) % 200)),
    tags: [],
    hashtags: n % 3 ? [] : ['evening', 'river'],
    likesCount: n * 13,
    commentsCount: n % 5,
    sharesCount: 0,
    savesCount: 0,
    liked: false,
    createdAt: new Date(2026, 0, 1),
    isOwn: false,
    viewsCount: n * 131,
  }
}

/**
 * Made once, before the first page is asked for, so that a fetch while scrolling costs only a
 * slice.
 */
const posts = Array.from({ length: 1000 }, (_, n) => postOf(n))

const feedProvider = controllerProvider('feed', ref => {
  const records = ref.watch(postRecordsProvider)
  return new PagedController<string>({
    // The cursor is the index of the page's first post, as a string, and the first call comes
    // without one. Cursor "980" gives the last 20 posts: `end` is then 1,000, which is not below
    // the length, so no `nextCursor` is returned.
    fetchPage: async (cursor = '0') => {
      // Stands in for the way to a server, so rows arrive a little after they are asked for.
      await wait(100)
      const end = Number(cursor) + 20
      const page = posts.slice(Number(cursor), end)
      // The list holds only ids, and a card gets nothing but its id. The records therefore have to
      // be in place before the ids are returned.
      records.put(page, records.moment())
      const items = page.map(({ id }) => id)
      return end < posts.length ? { items, nextCursor: String(end) } : { items }
    },
    keyOf: id => id,
  })
})

/**
 * Outside the component, so `PagedView` gets the same function at each render and not a new one.
 */
const row = (id: string) => <PostCard id={id} />

function Feed() {
  return (
    <PagedView
      state={useWatch(feedProvider)}
      controller={useOperations(feedProvider)}
      row={row}
      empty="No posts"
    />
  )
}

const nav = new Navigator({
  routes: [route('/', () => <Feed />)],
  notFound: () => null,
  redirect: () => undefined,
})
/**
 * Fixed values take the place of what the app would otherwise work out or be told: language,
 * server configuration, limits for signals. The API's base is the page's own origin.
 */
const scope = createScope({
  overrides: [
    override(appLocaleProvider, () => 'en'),
    override(serverConfigPartsProvider, () => []),
    override(signalLimitsProvider, () => ({
      signalsBatchMax: 50,
      signalsFlushEveryMs: 10_000,
      dwellMinMs: 1_000,
      dwellMaxMs: 60_000,
    })),
    override(appConfigProvider, () => ({ apiBase: location.origin })),
  ],
})

createRoot(document.getElementById('root')!).render(
  <ScopeProvider scope={scope}>
    <Stack nav={nav} />
  </ScopeProvider>,
)
