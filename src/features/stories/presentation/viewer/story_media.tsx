import {
  type CSSProperties,
  type Ref,
  type RefObject,
  useEffect,
  useEffectEvent,
  useId,
  useImperativeHandle,
  useRef,
  useState,
} from 'react'
import { PinchZoom } from '@/app/widgets/pinch_zoom/pinch_zoom'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import type { VideoAttachment } from '@/features/media/domain/visual_media'
import { videoAheadProvider } from '@/features/media/playback/video_ahead'
import { videoPlaybackProvider } from '@/features/media/playback/video_playback'
import { MediaImage } from '@/features/media/presentation/media_image'
import { useOperations, useWatch } from '@/platform/container/react'
import { useLife } from '@/platform/navigation/use_page'
import { after } from '@/platform/time/timers'
import type { Story } from '../../domain/story'
import { PhotoClock } from './photo_clock'
import styles from './story_media.module.css'

/** In milliseconds: who hurries past a story has not seen it. */
const glance = 100

const mediaTexts = texts({
  en: { failed: "Couldn't load" },
  ru: { failed: 'Не удалось загрузить' },
})

/** What a finger can do with a video. */
export interface StoryPlayer {
  /** Starts a video that the phone plays only after a touch. Returns true if it did: the tap then does nothing else. */
  takeTouch(): boolean
  /** A finger that is held looks for a place: it has gone this share of the way across the screen. */
  lookFor(way: number): void
  /** The finger has let go: plays on from the place that it has found. */
  goThere(): void
}

interface Clock {
  /** Shows how much of its time has passed. */
  bar: RefObject<HTMLElement | null>
  isPlaying: boolean
  /** Called when the story is on the screen and plays. */
  onSeen: () => void
  onEnd: () => void
}

interface StoryMediaProps extends Omit<Clock, 'bar'> {
  story: Story
  /** With another number, the story begins again. */
  round: number
  /** 0 for the story to be seen. The one before it (-1) and the one after it (1) wait, hidden. */
  place: number
  /** Absent, like the two below, unless this is the story on the screen. */
  bar?: Clock['bar']
  /** What lies over the picture, and takes the fingers. */
  surface?: RefObject<HTMLElement | null>
  player?: Ref<StoryPlayer> | undefined
  /** Called when the story has loaded enough to leave the network to others. */
  onReady: () => void
  onZoomed: (isZoomed: boolean) => void
}

export function StoryMedia({ story: { media }, round, place, bar, surface, player, ...on }: StoryMediaProps) {
  const { onReady, onZoomed, ...clock } = on
  const t = useTexts(mediaTexts)
  const [isShown, setIsShown] = useState(false)
  const [hasFailed, setHasFailed] = useState(false)
  const isVideo = media.kind === 'video'
  const tellReady = useEffectEvent(onReady)
  useEffect(() => {
    if (bar && isShown && !isVideo) tellReady()
  }, [bar, isShown, isVideo])
  const picture = (
    <MediaImage
      media={media}
      alt=""
      onShown={() => {
        setIsShown(true)
        setHasFailed(false)
      }}
      onFailed={() => setHasFailed(true)}
    />
  )
  return (
    <div className={styles.media} data-waiting={place !== 0 || undefined}>
      <div className={styles.picture} style={{ '--aspect': media.width / media.height } as CSSProperties}>
        {isVideo ? (
          picture
        ) : (
          <PinchZoom imageKey={media.id} under={surface} zoomed={() => picture} onZoomChanged={onZoomed}>
            {picture}
          </PinchZoom>
        )}
      </div>
      {isVideo ? (
        bar ? (
          <Video key={round} video={media} bar={bar} player={player} onReady={onReady} {...clock} />
        ) : (
          // Only the next video is loaded ahead: whoever goes back sees a still first.
          place >= 0 && <VideoAhead video={media} />
        )
      ) : (
        bar && isShown && <PhotoTime key={round} bar={bar} {...clock} />
      )}
      {hasFailed && !isVideo && <p className={styles.failed}>{t.failed}</p>}
    </div>
  )
}

function PhotoTime({ bar, isPlaying, onSeen, onEnd }: Clock) {
  const clock = useRef<PhotoClock>(undefined)
  const end = useEffectEvent(onEnd)
  const seen = useEffectEvent(onSeen)
  useEffect(() => {
    const running = new PhotoClock(bar.current!, () => end())
    clock.current = running
    return () => running.stop()
  }, [bar])
  useEffect(() => {
    clock.current!.play(isPlaying)
    return isPlaying ? after(glance, () => seen()) : undefined
  }, [isPlaying])
  return null
}

/** Returns what must be told whether the time is over: a story that is held then waits with its end. */
function useEnd(isPlaying: boolean, onEnd: () => void) {
  const [isOver, setIsOver] = useState(false)
  const end = useEffectEvent(onEnd)
  useEffect(() => {
    if (isOver && isPlaying) end()
  }, [isOver, isPlaying])
  return setIsOver
}

interface VideoProps extends Clock, Pick<StoryMediaProps, 'player' | 'onReady'> {
  video: VideoAttachment
}

function Video({ video, bar, player: ref, isPlaying, ...on }: VideoProps) {
  const t = useTexts(mediaTexts)
  const provider = videoPlaybackProvider(useId())
  const playback = useOperations(provider)
  const { phase, hasPicture, isAhead } = useWatch(provider)
  const { isPainted } = useLife()
  const place = useRef<HTMLDivElement>(null)
  const setIsOver = useEnd(isPlaying, on.onEnd)
  const seen = useEffectEvent(on.onSeen)
  const tellReady = useEffectEvent(on.onReady)

  const open = useEffectEvent(() => playback.open(video, { place: place.current!, loops: false }))
  useEffect(() => {
    open()
    return () => playback.close()
  }, [playback])
  // A video whose player was needed elsewhere is `resting`: it starts again where it was.
  useEffect(() => {
    playback.setCovered(!isPainted)
    if (phase === 'failed') return
    if (!isPlaying) playback.pause()
    else if (phase === 'resting') playback.toggle()
    else playback.play()
  }, [playback, isPlaying, isPainted, phase])
  useEffect(() => {
    if (isPlaying && hasPicture) return after(glance, () => seen())
    return undefined
  }, [isPlaying, hasPicture])
  useEffect(() => {
    if (isAhead) tellReady()
  }, [isAhead])

  const { player } = playback
  /** In seconds: where a finger looks for a place, and where it began to. */
  const search = useRef<{ from: number; at: number }>(undefined)
  const show = useEffectEvent((position: number, duration: number) => {
    bar.current!.style.transform = `scaleX(${Math.min(1, position / duration)})`
  })
  // A held story must stay still, also when somebody presses the play button of their headphones.
  const hold = useEffectEvent(() => isPlaying || playback.pause())
  useEffect(
    () =>
      player?.listen(() => {
        const { position, duration, hasEnded } = player.facts
        if (player.facts.isPlaying) hold()
        if (duration === 0 || search.current) return
        show(position, duration)
        setIsOver(hasEnded)
      }),
    [player, setIsOver],
  )
  useImperativeHandle(
    ref,
    () => ({
      takeTouch() {
        if (!isPlaying || phase !== 'open' || !player || player.facts.isPlaying) return false
        playback.play()
        return true
      },
      lookFor(way) {
        const { position, duration } = player?.facts ?? { position: 0, duration: 0 }
        if (duration === 0) return
        const { from } = (search.current ??= { from: position, at: position })
        // Not to the very end, where the story would be over.
        search.current.at = Math.max(0, Math.min(duration - 0.001, from + way * duration))
        show(search.current.at, duration)
      },
      goThere() {
        if (search.current) playback.seek(search.current.at)
        search.current = undefined
      },
    }),
    [playback, player, phase, isPlaying],
  )
  return (
    <>
      <div ref={place} className={styles.video} data-shown={hasPicture || undefined} />
      {phase === 'failed' && <p className={styles.failed}>{t.failed}</p>}
    </>
  )
}

function VideoAhead({ video }: { video: VideoAttachment }) {
  const { expect } = useWatch(videoAheadProvider)
  useEffect(() => expect(video), [expect, video])
  return null
}
