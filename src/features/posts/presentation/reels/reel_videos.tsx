/*
 * Shows the videos of one post: as a strip to swipe through when the reel is current and has
 * several, otherwise as a single page. The id of the shown video is held in state, and its index
 * is derived from it on each render. A turned page updates that state and tells the parent, and
 * the player is rendered only on the active page.
 */
import { type CSSProperties, type ReactNode, useLayoutEffect, useRef, useState } from 'react'
import { PageStrip } from '@/app/widgets/layout/page_strip'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import type { VideoAttachment } from '@/features/media/domain/visual_media'
import { MediaImage } from '@/features/media/presentation/media_image'
import { MediaBadge } from '@/features/media/presentation/media_marks'
import styles from './reel_videos.module.css'

const videosTexts = texts({
  en: {
    all: 'Videos',
    place: (n: number, count: number) => `Video ${n} of ${count}`,
    toSwitch: 'Swipe left or right to switch videos in this post',
  },
  ru: {
    all: 'Видео',
    place: (n, count) => `Видео ${n} из ${count}`,
    toSwitch: 'Смахните влево или вправо, чтобы переключить видео публикации',
  },
})

interface ReelVideosProps {
  videos: readonly VideoAttachment[]
  isCurrent: boolean
  /** The id of the video to begin with. */
  start: string
  onChosen: (videoId: string) => void
  player: (video: VideoAttachment) => ReactNode
}

/** The videos of a post side by side. Only the one on the screen plays. */
export function ReelVideos({ videos, isCurrent, start, onChosen, player }: ReelVideosProps) {
  const t = useTexts(videosTexts)
  const scroller = useRef<HTMLDivElement>(null)
  // `start` counts only at mounting. Later values, such as those that follow from onChosen, do not
  // move the strip.
  const [shownId, setShownId] = useState(start)
  // If the shown video has left the post, findIndex gives -1, and the first video takes its place.
  const shown = Math.max(
    0,
    videos.findIndex(({ id }) => id === shownId),
  )
  const isAlbum = isCurrent && videos.length > 1
  // biome-ignore lint/correctness/useExhaustiveDependencies: afterwards the finger leads
  useLayoutEffect(() => {
    // Scrolls before the browser paints, so the first video does not flash by. With the third
    // video shown and a width of 390, the strip starts at 780.
    if (isAlbum) scroller.current!.scrollLeft = shown * scroller.current!.clientWidth
  }, [isAlbum])

  const page = (video: VideoAttachment, isActive: boolean) => (
    <div key={video.id} className={styles.page}>
      <div className={styles.cover} style={{ '--aspect': video.width / video.height } as CSSProperties}>
        <MediaImage media={video} alt="" />
      </div>
      {isActive && player(video)}
    </div>
  )
  // Stands after all hooks, since React needs them in the same number on each render.
  if (!isAlbum) return page(videos[shown]!, isCurrent)

  const follow = (page: number) => {
    // A page index outside the list falls back to the shown video.
    const { id } = videos[page] ?? videos[shown]!
    // Turning back to the same page is not reported.
    if (id === shownId) return
    setShownId(id)
    onChosen(id)
  }
  return (
    <>
      <PageStrip ref={scroller} label={t.all} onTurned={follow}>
        {videos.map((video, i) => page(video, i === shown))}
      </PageStrip>
      <span
        className={styles.place}
        role="img"
        aria-label={t.place(shown + 1, videos.length)}
        aria-description={t.toSwitch}
      >
        <MediaBadge label={`${shown + 1}/${videos.length}`} />
      </span>
    </>
  )
}
