/*
 * Draws a post's pictures in a box whose shape follows from the first one's stated size, so it is
 * known before anything loads. A single picture stands directly in the box; several go into a
 * PageStrip, whose turns set `shown`, and that drives the badge and the dots. Each page listens
 * for double taps, and a video also opens the reels on a single tap and signals when it was played
 * to its end.
 */
import { type ReactNode, useState } from 'react'
import { PageStrip } from '@/app/widgets/layout/page_strip'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import type { VisualMedia } from '@/features/media/domain/visual_media'
import { InlineVideo } from '@/features/media/playback/inline_video'
import { MediaImage } from '@/features/media/presentation/media_image'
import { MediaBadge } from '@/features/media/presentation/media_marks'
import { useWatch } from '@/platform/container/react'
import { usePage } from '@/platform/navigation/use_page'
import { afterSingleTap, isRestOfDoubleTap } from '@/platform/touch/double_tap'
import type { Post } from '../domain/post'
import styles from './post_media.module.css'
import { postSignalsProvider } from './post_signals'
import { reelsFrom } from './reels/reels_from'

const mediaTexts = texts({
  en: {
    photo: (author: string) => `Photo by ${author}`,
    video: (author: string) => `Video by ${author}`,
    all: 'Photos and videos',
  },
  ru: {
    photo: author => `Фото: ${author}`,
    video: author => `Видео: ${author}`,
    all: 'Фото и видео',
  },
})

interface PostMediaProps {
  post: Post
  /**
   * Called whether or not the post is liked already; the caller decides what that means.
   */
  onDoubleTap: () => void
  /** What lies over the pictures. */
  children?: ReactNode
}

/** The photos and videos of a post: one in view, the others to its right. */
export function PostMedia({ post: { id, media, author }, onDoubleTap, children }: PostMediaProps) {
  const t = useTexts(mediaTexts)
  const signals = useWatch(postSignalsProvider)
  const { nav } = usePage()
  // Counts from zero, so the badge adds one: 1 of four pictures reads "2/4". It stays 0 for a
  // single picture.
  const [shown, setShown] = useState(0)

  const [first] = media
  // Without media nothing is drawn, not even `children`. This stands below the hooks because React
  // needs them called in the same order at each render.
  if (!first) return null
  // The video's tap waits in afterSingleTap, so the first half of a double tap doesn't open the
  // reels.
  const pages = media.map(each => (
    // biome-ignore lint/a11y/useKeyWithClickEvents lint/a11y/noStaticElementInteractions: the heart does the same
    <div key={each.id} className={styles.page} onClick={() => isRestOfDoubleTap() && onDoubleTap()}>
      {each.kind === 'video' ? (
        <InlineVideo
          video={each}
          alt={t.video(author.displayName)}
          onTap={() => afterSingleTap(() => void nav.push(reelsFrom(id, each.id)))}
          onCompleted={() => signals.videoCompleted(id)}
        />
      ) : (
        <MediaImage media={each} alt={t.photo(author.displayName)} isZoomable />
      )}
    </div>
  ))
  const box = { aspectRatio: aspectOf(first) }
  if (media.length === 1)
    return (
      <div className={styles.media} style={box}>
        {pages}
        {children}
      </div>
    )
  // `|| undefined` leaves `data-shown` off the other dots; React would write a plain false out as
  // "false", and the attribute would still be there.
  return (
    <div className={styles.media} style={box}>
      <PageStrip label={t.all} onTurned={setShown}>
        {pages}
      </PageStrip>
      <span className={styles.place}>
        <MediaBadge label={`${shown + 1}/${media.length}`} />
      </span>
      {/* At the lower end of a video are its own controls. */}
      {media[shown]?.kind !== 'video' && (
        <span className={styles.dots}>
          {media.map((each, i) => (
            <i key={each.id} data-shown={i === shown || undefined} />
          ))}
        </span>
      )}
      {children}
    </div>
  )
}

/** Width to height. The first picture decides for all, within what reads well in a feed. */
function aspectOf({ kind, width, height }: VisualMedia): number {
  const [least, most] = kind === 'video' ? [9 / 16, 2.4] : [0.8, 1.91]
  // A photo of 1000 by 2000 has 0.5 and is raised to 0.8, while a video of that size gets 0.5625.
  // A photo of 3000 by 1000 is lowered from 3 to 1.91, and one of 1200 by 1000 keeps its 1.2.
  return Math.min(most, Math.max(least, width / height))
}
