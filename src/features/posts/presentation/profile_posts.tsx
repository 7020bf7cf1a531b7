import { Grid3x3, type LucideIcon, SquareUser, Video } from 'lucide-react'
import { type RefObject, useEffect, useMemo, useRef, useState } from 'react'
import { PagedRows } from '@/app/widgets/paged/paged_view'
import { SkeletonGrid } from '@/app/widgets/skeleton/skeleton'
import { EmptyHint } from '@/app/widgets/states/states'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { useOperations, useWatch } from '@/platform/container/react'
import { postRecordsProvider } from '../data/post_records'
import { hasVideo } from '../domain/post'
import { memberPostsLocation } from '../posts_locations'
import { type ProfilePostsKind, pinnedPostsProvider, profilePostsProvider } from './post_lists'
import { PostTile } from './post_tile'
import styles from './profile_posts.module.css'

const profileTexts = texts({
  en: {
    posts: 'Posts',
    videos: 'Videos',
    tagged: 'Tagged',
    none: {
      posts: 'No posts yet',
      videos: 'No videos yet',
      tagged: 'Posts this person is tagged in will show up here',
    },
  },
  ru: {
    posts: 'Публикации',
    videos: 'Видео',
    tagged: 'Отметки',
    none: {
      posts: 'Публикаций пока нет',
      videos: 'Пока нет видео',
      tagged: 'Здесь появятся публикации, где отметили человека',
    },
  },
})

const icons: Record<ProfilePostsKind, LucideIcon> = { posts: Grid3x3, videos: Video, tagged: SquareUser }
const kinds: readonly ProfilePostsKind[] = ['posts', 'videos', 'tagged']

interface ProfilePostsProps {
  userId: string
  /** As the profile counts them: another number is a reason to look again. */
  count: number
  /** The page scrolls as a whole, with the posts at its end. */
  scroller: RefObject<HTMLDivElement | null>
}

/** The posts of a member, in three lists of which one shows. */
export function ProfilePosts({ userId, count, scroller }: ProfilePostsProps) {
  const t = useTexts(profileTexts)
  const [shown, show] = useState<ProfilePostsKind>('posts')
  return (
    <>
      <div className={styles.tabs} role="tablist">
        {kinds.map(kind => {
          const Icon = icons[kind]
          return (
            <button
              key={kind}
              type="button"
              role="tab"
              title={t[kind]}
              aria-label={t[kind]}
              aria-selected={kind === shown}
              onClick={() => show(kind)}
            >
              <Icon size={22} aria-hidden="true" />
            </button>
          )
        })}
      </div>
      <Posts key={shown} userId={userId} count={count} kind={shown} scroller={scroller} />
    </>
  )
}

function Posts({ userId, count, kind, scroller }: ProfilePostsProps & { kind: ProfilePostsKind }) {
  const t = useTexts(profileTexts)
  const provider = profilePostsProvider({ userId, kind })
  const controller = useOperations(provider)
  const state = useWatch(provider)
  const last = useRef(count)
  useEffect(() => {
    if (count !== last.current) controller.upkeep.mayHaveChanged()
    last.current = count
  }, [controller, count])
  const pinned = usePinned(userId, kind)
  const withPinned = useMemo(() => {
    const { value, ...rest } = state
    if (!value || pinned.length === 0) return state
    const others = value.items.filter(id => !pinned.includes(id))
    return { ...rest, value: { ...value, items: [...pinned, ...others] } }
  }, [state, pinned])
  const cell = useMemo(() => {
    const locationOf = (id: string) =>
      `${memberPostsLocation(userId, id)}${kind === 'tagged' ? '?tagged=true' : ''}`
    const videos = kind === 'videos'
    return (id: string) => (
      <PostTile
        id={id}
        locationOf={locationOf}
        around={{ userId }}
        pinned={pinned}
        showsVideos={videos}
        showsViews={videos}
      />
    )
  }, [userId, kind, pinned])
  return (
    <PagedRows
      state={withPinned}
      controller={controller}
      row={cell}
      columns={3}
      scroller={scroller}
      loading={<SkeletonGrid columns={3} count={9} />}
      empty={<EmptyHint text={t.none[kind]} />}
    />
  )
}

const nothing: readonly string[] = []

/** Those that the member has put first; in others' posts there are none. */
function usePinned(userId: string, kind: ProfilePostsKind): readonly string[] {
  const posts = useWatch(postRecordsProvider)
  const { value = nothing } = useWatch(pinnedPostsProvider(userId))
  return useMemo(() => {
    if (kind === 'tagged') return nothing
    if (kind === 'posts') return value
    return value.filter(id => {
      const post = posts.get(id)
      return post && hasVideo(post)
    })
  }, [posts, value, kind])
}
