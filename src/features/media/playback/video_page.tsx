/*
 * Puts one video under a title bar, with its still image placed before the playing layer. The box
 * gets width divided by height as `--aspect`, so a 9 by 16 video gives 0.5625. `VideoLayer` does
 * the playing and gets no `onTap` here, so a tap plays and pauses.
 */
import type { CSSProperties } from 'react'
import { TopBar } from '@/app/widgets/top_bar/top_bar'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import type { VideoAttachment } from '../domain/visual_media'
import { MediaImage } from '../presentation/media_image'
import { VideoLayer } from './video_layer'
import styles from './video_page.module.css'

const pageTexts = texts({ en: { video: 'Video' }, ru: { video: 'Видео' } })

interface VideoPageProps {
  video: VideoAttachment
  onCompleted?: (() => void) | undefined
}

/** One video over the whole screen. */
export function VideoPage({ video, onCompleted }: VideoPageProps) {
  const t = useTexts(pageTexts)
  return (
    <div className={styles.page}>
      <TopBar title={t.video} />
      <div className={styles.room}>
        <div className={styles.video} style={{ '--aspect': video.width / video.height } as CSSProperties}>
          <MediaImage media={video} alt="" />
          <VideoLayer video={video} onCompleted={onCompleted} />
        </div>
      </div>
    </div>
  )
}
