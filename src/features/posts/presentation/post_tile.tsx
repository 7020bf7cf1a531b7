/*
 * Renders a post as a tile in a grid: a cover, a button that opens it, and marks for pinned posts,
 * several videos and views. The outer component loads the post by its id and adds the pin, which
 * depends on the id alone. The inner one gets the loaded post, picks the medium to show, and
 * derives the tap's target and the other marks from it.
 */
import { Eye, Pin } from 'lucide-react'
import { countedTexts } from '@/core/l10n/counted_texts'
import { useLocalizations, useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import type { VisualMedia } from '@/features/media/domain/visual_media'
import { MediaBadge } from '@/features/media/presentation/media_marks'
import { usePage } from '@/platform/navigation/use_page'
import { type Post, videosOf } from '../domain/post'
import { PostContent } from './post_content'
import { coverTexts, PostCover } from './post_cover'
import styles from './post_tile.module.css'
import { type ReelsAround, reelsFrom } from './reels/reels_from'

const tileTexts = texts({
  en: {
    pinned: 'Pinned to profile',
    videos: (n: number) => `Video 1 of ${n}`,
  },
  ru: {
    pinned: 'Закреплено в профиле',
    videos: n => `Видео 1 из ${n}`,
  },
})

export interface TileOptions {
  /** The location to which a tap leads. */
  readonly locationOf: (postId: string) => string
  /** Which videos a swipe leads to from that of the post. */
  readonly around?: ReelsAround
  /** The tile shows the first video of the post, not its first picture. */
  readonly showsVideos?: boolean
  /** The tile tells how often the video was seen. */
  readonly showsViews?: boolean
  /**
   * The ids of the pinned posts. Left out, no tile carries the mark.
   */
  readonly pinned?: readonly string[]
}

interface PostTileProps extends TileOptions {
  id: string
}

/** A post as one of many small pictures. */
export function PostTile({ id, pinned, ...options }: PostTileProps) {
  const t = useTexts(tileTexts)
  return (
    <div className={styles.tile}>
      <PostContent id={id} loading={null}>
        {post => <Cover post={post} {...options} />}
      </PostContent>
      {pinned?.includes(id) && (
        <span className={styles.pin} role="img" aria-label={t.pinned}>
          <Pin size={16} aria-hidden="true" />
        </span>
      )}
    </div>
  )
}

function Cover({
  post,
  locationOf,
  around,
  showsVideos,
  showsViews,
}: { post: Post } & Omit<TileOptions, 'pinned'>) {
  const t = useTexts(tileTexts)
  const l10n = useLocalizations()
  const counted = useTexts(countedTexts)
  const { nav } = usePage()
  const { id, media, author, viewsCount } = post
  const videos = videosOf(post)
  // For a post with a photo and then a video, `showsVideos` picks the video; otherwise the photo
  // is shown, and the tile behaves as one of a picture.
  const shown: VisualMedia | undefined = showsVideos ? videos[0] : media[0]
  // Happens for a post without media, or for one without a video when videos are wanted. The frame
  // of the tile remains, as does its pin.
  if (!shown) return null
  // A tap on a video opens the reels at that very video, a tap on a picture leads to `locationOf`.
  // Three videos give the badge 1/3; a single one gets none.
  return (
    <>
      <PostCover post={post} shown={shown} />
      <button
        type="button"
        className={styles.open}
        aria-label={l10n.of(coverTexts)[shown.kind](author.displayName)}
        onClick={() =>
          void nav.push(shown.kind === 'video' ? reelsFrom(id, shown.id, around) : locationOf(id))
        }
      />
      {shown.kind === 'video' && videos.length > 1 && (
        <span className={styles.videos} role="img" aria-label={t.videos(videos.length)}>
          <MediaBadge label={`1/${videos.length}`} />
        </span>
      )}
      {showsViews && shown.kind === 'video' && (
        <span className={styles.views} role="img" aria-label={counted.views(viewsCount)}>
          <MediaBadge icon={Eye} label={l10n.formatCompactCount(viewsCount)} />
        </span>
      )}
    </>
  )
}
