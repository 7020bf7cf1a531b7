/*
 * Shows a member's posts as a three-column grid under icon tabs, with the open tab kept in local
 * state. Depending on the tab and the owner, the grid is drawn by Posts directly or through
 * PostsWithPins, which works out the pinned ids that suit the tab and hands them on. Posts watches
 * the paged list for one member and kind, puts the pins in front and gives the merged state to
 * PagedRows. Both register the operations of the provider they read with usePagePart, so the pins
 * and the list each take part in the page.
 */
import { Grid3x3, type LucideIcon, SquareUser, Video } from 'lucide-react'
import { type RefObject, useEffect, useMemo, useRef, useState } from 'react'
import { PagedRows } from '@/app/widgets/paged/paged_view'
import { usePagePart } from '@/app/widgets/paged/pull_to_refresh'
import { SkeletonGrid } from '@/app/widgets/skeleton/skeleton'
import { EmptyHint } from '@/app/widgets/states/states'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import type { Profile } from '@/features/people/domain/profile'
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
/**
 * The tabs stand in this order.
 */
const kinds: readonly ProfilePostsKind[] = ['posts', 'videos', 'tagged']

interface ProfilePostsProps {
  owner: Profile
  /** The page scrolls as a whole, with the posts at its end. */
  scroller: RefObject<HTMLDivElement | null>
}

/** The posts of a member, in three lists of which one shows. */
export function ProfilePosts({ owner, scroller }: ProfilePostsProps) {
  const t = useTexts(profileTexts)
  const [shown, show] = useState<ProfilePostsKind>('posts')
  // Pinned posts stand first only while their owner has Tavo+, and never among the posts of others.
  const List = shown !== 'tagged' && owner.user.hasTavoPlus ? PostsWithPins : Posts
  // The key on the list makes React mount it anew for each tab, so the count that Posts remembers
  // and its watched state do not carry over from one kind to another.
  return (
    <>
      <div className={styles.tabs} role="tablist">
        {kinds.map(kind => {
          // The capital letter matters: JSX takes a lowercase tag for an HTML element instead of a
          // component.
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
      <List key={shown} owner={owner} kind={shown} scroller={scroller} />
    </>
  )
}

interface PostsProps extends ProfilePostsProps {
  kind: ProfilePostsKind
  /** The posts that stand first. */
  pinned?: readonly string[]
}

function PostsWithPins(props: PostsProps) {
  const posts = useWatch(postRecordsProvider)
  const provider = pinnedPostsProvider(props.owner.user.id)
  usePagePart(useOperations(provider))
  // Until the pins have loaded, the list simply shows without them.
  const { value = nothing } = useWatch(provider)
  const { kind } = props
  // The posts tab keeps every pin. The videos tab keeps a pin only if its record is present and
  // has a video, so a pin whose record arrives later joins when the records change.
  const pinned = useMemo(() => {
    const belongs = (id: string) => {
      const post = posts.get(id)
      return kind === 'posts' || (post !== undefined && hasVideo(post))
    }
    return value.filter(belongs)
  }, [posts, value, kind])
  return <Posts {...props} pinned={pinned} />
}

function Posts({ owner, kind, scroller, pinned = nothing }: PostsProps) {
  const userId = owner.user.id
  const count = owner.counts.posts
  const t = useTexts(profileTexts)
  const provider = profilePostsProvider({ userId, kind })
  const controller = useOperations(provider)
  const state = useWatch(provider)
  usePagePart(controller)
  // When the profile counts another number of posts than before, the list is read again.
  const last = useRef(count)
  // The ref starts with the first count, so mounting asks for nothing. When the count then goes
  // from 12 to 13, the controller is told once, and the ref moves on to 13.
  useEffect(() => {
    if (count !== last.current) controller.upkeep.mayHaveChanged()
    last.current = count
  }, [controller, count])
  // Puts the pins before the loaded items and takes them out of their usual place, since an id
  // must not stand in the list twice. Pins [c] and items [a, b, c] give [c, a, b].
  const withPinned = useMemo(() => {
    const { value, ...rest } = state
    // Before the first value there is nothing to merge, and the state passes through untouched, so
    // that PagedRows still sees it as it is. Without pins the same object also saves a new list.
    if (!value || pinned.length === 0) return state
    const others = value.items.filter(id => !pinned.includes(id))
    return { ...rest, value: { ...value, items: [...pinned, ...others] } }
  }, [state, pinned])
  // Memoized so that the row function changes only together with the member, the kind or the pins,
  // not on each render.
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

/**
 * One shared array for all defaults. A literal `[]` in their place would be a new dependency on
 * each render and make the memos above run every time.
 */
const nothing: readonly string[] = []
