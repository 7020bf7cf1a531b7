import { Play, RotateCw } from 'lucide-react'
import { type MouseEvent, useEffect, useEffectEvent, useId, useLayoutEffect, useRef } from 'react'
import { Button, Spinner } from '@/app/widgets/button/button'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { useOperations, useWatch } from '@/platform/container/react'
import { useLife } from '@/platform/navigation/use_page'
import { afterSingleTap, isRestOfDoubleTap } from '@/platform/touch/double_tap'
import { hasBroughtSound } from '@/platform/video/element_player'
import type { VideoAttachment } from '../domain/visual_media'
import { SeekBar } from './seek_bar'
import { useScrub } from './use_scrub'
import { videoAheadProvider } from './video_ahead'
import styles from './video_layer.module.css'
import { videoPlaybackProvider } from './video_playback'

const layerTexts = texts({
  en: {
    play: 'Play',
    pause: 'Pause',
    open: 'Open video',
    failed: "Couldn't open the video",
    retry: 'Retry',
  },
  ru: {
    play: 'Воспроизвести',
    pause: 'Пауза',
    open: 'Открыть видео',
    failed: 'Не удалось открыть видео',
    retry: 'Повторить',
  },
})

interface VideoLayerProps {
  video: VideoAttachment
  loops?: boolean
  /** Without this, the video plays on under sheets, menus and questions. */
  pausesUnderSheets?: boolean
  /** What a tap does, in place of playing and pausing. */
  onTap?: (() => void) | undefined
  onDoubleTap?: (() => void) | undefined
  onPlaying?: ((isPlaying: boolean) => void) | undefined
  onCompleted?: (() => void) | undefined
  /** What probably follows. It is made ready while this one plays and needs nothing more. */
  next?: VideoAttachment | undefined
}

/** Plays a video over its cover, as soon as it is on the page. */
export function VideoLayer(props: VideoLayerProps) {
  const {
    video,
    loops = false,
    pausesUnderSheets = false,
    onTap,
    onDoubleTap,
    onPlaying,
    onCompleted,
    next,
  } = props
  const t = useTexts(layerTexts)
  const provider = videoPlaybackProvider(useId())
  const playback = useOperations(provider)
  const { phase, hasPicture, isPlaying, isWaiting, isAhead } = useWatch(provider)
  const { expect } = useWatch(videoAheadProvider)
  const { isPainted, isCurrent } = useLife()
  const isCovered = !(pausesUnderSheets ? isCurrent : isPainted)
  const place = useRef<HTMLDivElement>(null)
  const scrub = useScrub(playback)
  const complete = useEffectEvent(() => onCompleted?.())

  // Before the page is painted: what a swipe has brought moves a frame or two sooner.
  useLayoutEffect(() => playback.setCovered(isCovered), [playback, isCovered])
  // A post that was read again brings the same video under another address, which must not start it anew.
  const open = useEffectEvent(() =>
    playback.open(video, { place: place.current!, loops, onCompleted: () => complete() }),
  )
  // biome-ignore lint/correctness/useExhaustiveDependencies: another video is another start
  useLayoutEffect(() => {
    open()
    return () => playback.close()
  }, [playback, video.id])
  const hasFailed = phase === 'failed'
  const tellPlaying = useEffectEvent((isPlaying: boolean) => onPlaying?.(isPlaying))
  useEffect(() => {
    if (!isPlaying) return
    tellPlaying(true)
    return () => tellPlaying(false)
  }, [isPlaying])
  useEffect(() => {
    if (isAhead && next) expect(next)
  }, [isAhead, next, expect])

  // After another view has taken the player, the first tap plays the video again instead of calling `onTap`.
  const opens = onTap !== undefined && phase !== 'resting'
  const tap = ({ nativeEvent }: MouseEvent) => {
    if (hasBroughtSound(nativeEvent)) return
    const act = opens ? onTap : playback.toggle
    if (!onDoubleTap) return act()
    afterSingleTap(act)
    if (isRestOfDoubleTap()) onDoubleTap()
  }
  return (
    <div className={styles.layer}>
      <div ref={place} className={styles.picture} data-shown={hasPicture || undefined} />
      {hasFailed ? (
        <div className={styles.failed} role="alert">
          <p>{t.failed}</p>
          <Button kind="text" icon={<RotateCw size={18} aria-hidden="true" />} onClick={playback.retry}>
            {t.retry}
          </Button>
        </div>
      ) : (
        <button
          ref={scrub.followOnPicture}
          type="button"
          className={styles.tap}
          aria-label={opens ? t.open : isPlaying ? t.pause : t.play}
          onClick={tap}
        />
      )}
      {isWaiting && (
        <span className={styles.waiting}>
          <Spinner size={36} stroke={3} />
        </span>
      )}
      {!(hasFailed || isPlaying || isWaiting) && <PlayMark />}
      {hasPicture && <SeekBar playback={playback} scrub={scrub} />}
    </div>
  )
}

/** On a cover: there is a video behind it. */
export const PlayMark = () => (
  <span className={styles.mark}>
    <Play aria-hidden="true" />
  </span>
)
