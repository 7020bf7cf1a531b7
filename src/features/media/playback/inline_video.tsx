import { useEffect, useId, useLayoutEffect, useRef } from 'react'
import { useOperations, useWatch } from '@/platform/container/react'
import { useLife, usePage } from '@/platform/navigation/use_page'
import { prefersStillness } from '@/platform/screen/motion'
import type { VideoAttachment } from '../domain/visual_media'
import { MediaImage } from '../presentation/media_image'
import styles from './inline_video.module.css'
import { areaOf, mostVisibleProvider } from './most_visible'
import { PlayMark, VideoLayer } from './video_layer'

interface InlineVideoProps {
  video: VideoAttachment
  alt: string
  /** What a tap does, in place of playing and pausing. */
  onTap?: () => void
  onCompleted?: () => void
}

const steps = Array.from({ length: 21 }, (_, step) => step / 20)

/**
 * A video in a list. It plays, over and over, while it is the one that takes most room on the screen. For who asked for
 * less movement, it waits behind its cover until it is pressed.
 */
export function InlineVideo({ video, alt, onTap, onCompleted }: InlineVideoProps) {
  const view = useId()
  const box = useRef<HTMLDivElement>(null)
  const { page } = usePage()
  const { isPainted } = useLife()
  const provider = mostVisibleProvider(page.id)
  const { report, choose } = useOperations(provider)
  const isChosen = useWatch(provider, chosen => chosen === view)
  useLayoutEffect(() => {
    // Behind another page the choice stays as it is: what was stopped there does not start anew.
    if (!isPainted) return
    const look = (looks: readonly IntersectionObserverEntry[]) => {
      const area = areaOf(looks.at(-1)!)
      if (area === 0 || !prefersStillness()) report(view, area)
    }
    const observer = new IntersectionObserver(look, { threshold: steps })
    observer.observe(box.current!)
    return () => observer.disconnect()
  }, [report, view, isPainted])
  useEffect(() => () => report(view, 0), [report, view])
  return (
    <div ref={box} className={styles.video}>
      <MediaImage media={video} alt={alt} />
      {isChosen ? (
        <VideoLayer video={video} loops pausesUnderSheets={!onTap} onTap={onTap} onCompleted={onCompleted} />
      ) : (
        <button
          type="button"
          className={styles.cover}
          aria-label={alt}
          onClick={onTap ?? (() => choose(view))}
        >
          <PlayMark />
        </button>
      )}
    </div>
  )
}
