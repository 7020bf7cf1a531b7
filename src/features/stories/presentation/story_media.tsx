/*
 * Draws one story's photo or video and runs the clock that fills its progress bar. StoryMedia
 * picks the clock: PhotoClock lets a browser animation move the bar, while Video moves it from the
 * facts its player reports. Both take the same callbacks, call onSeen once there is something to
 * see and it plays, and onEnd when the time is over. Without a bar no clock runs; a video is then
 * only announced through VideoAhead.
 */
import { type CSSProperties, type RefObject, useEffect, useEffectEvent, useId, useRef, useState } from 'react'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import type { VideoAttachment } from '@/features/media/domain/visual_media'
import { videoAheadProvider } from '@/features/media/playback/video_ahead'
import { videoPlaybackProvider } from '@/features/media/playback/video_playback'
import { MediaImage } from '@/features/media/presentation/media_image'
import { useOperations, useWatch } from '@/platform/container/react'
import type { Story } from '../domain/story'
import styles from './story_media.module.css'

/** In milliseconds. A video has its own time. */
const photoTime = 5_000

const mediaTexts = texts({
  en: { failed: "Couldn't load" },
  ru: { failed: 'Не удалось загрузить' },
})

interface Clock {
  /** Shows how much of its time has passed. */
  bar: RefObject<HTMLElement | null>
  /**
   * Turning false holds the clock where it is; turning true again goes on from there.
   */
  isPlaying: boolean
  /** It stands on the screen, and nothing holds it. */
  onSeen: () => void
  onEnd: () => void
}

interface StoryMediaProps extends Omit<Clock, 'bar'> {
  story: Story
  /** Absent for one that comes later: its picture gets ready behind the one that plays. */
  bar: Clock['bar'] | undefined
}

export function StoryMedia({ story: { media }, bar, ...clock }: StoryMediaProps) {
  // PhotoClock mounts only after the picture has been shown, so loading takes nothing from the
  // five seconds.
  const [isReady, setIsReady] = useState(false)
  return (
    <div className={styles.media} data-ahead={!bar || undefined}>
      <div className={styles.picture} style={{ '--aspect': media.width / media.height } as CSSProperties}>
        <MediaImage media={media} alt="" onShown={() => setIsReady(true)} />
      </div>
      {media.kind === 'video' ? (
        bar ? (
          <Video video={media} bar={bar} {...clock} />
        ) : (
          <VideoAhead video={media} />
        )
      ) : (
        bar && isReady && <PhotoClock bar={bar} {...clock} />
      )}
    </div>
  )
}

/** The browser moves the bar by itself, and can stop it anywhere. */
function PhotoClock({ bar, isPlaying, onSeen, onEnd }: Clock) {
  const run = useRef<Animation>(undefined)
  // The effects read the newest callbacks through these, so a parent that passes new functions on
  // each render does not restart the animation.
  const end = useEffectEvent(onEnd)
  const seen = useEffectEvent(onSeen)
  useEffect(() => {
    const frames = { transform: ['scaleX(0)', 'scaleX(1)'] }
    const animation = bar.current!.animate(frames, { duration: photoTime, fill: 'both' })
    // animate() starts at once, so it is paused here and the effect below decides when it runs.
    // That effect must stay second, because it needs run.current.
    animation.pause()
    animation.onfinish = () => end()
    run.current = animation
    return () => {
      // A finish that is already on its way must not call onEnd after the clock has gone.
      animation.onfinish = null
      animation.cancel()
    }
  }, [bar])
  useEffect(() => {
    if (!isPlaying) return run.current?.pause()
    run.current?.play()
    // Runs again after every pause, so onSeen has to bear being called more than once.
    seen()
  }, [isPlaying])
  return null
}

function Video({ video, bar, isPlaying, onSeen, onEnd }: Clock & { video: VideoAttachment }) {
  const t = useTexts(mediaTexts)
  const provider = videoPlaybackProvider(useId())
  const playback = useOperations(provider)
  const { phase, hasPicture } = useWatch(provider)
  const place = useRef<HTMLDivElement>(null)
  const end = useEffectEvent(onEnd)
  const seen = useEffectEvent(onSeen)

  // Opening depends on the playback alone: another video in the props does not open again.
  // StoryReel keys StoryMedia by story id, so another story mounts afresh.
  const open = useEffectEvent(() => playback.open(video, { place: place.current!, loops: false }))
  useEffect(() => {
    open()
    return () => playback.close()
  }, [playback])
  // Whose player was needed elsewhere starts again where it was.
  useEffect(() => {
    if (phase === 'failed') return
    if (!isPlaying) playback.pause()
    else if (phase === 'resting') playback.toggle()
    else playback.play()
  }, [playback, isPlaying, phase])
  // Playing is not enough: the story counts as seen only once the video has a picture.
  useEffect(() => {
    if (isPlaying && hasPicture) seen()
  }, [isPlaying, hasPicture])

  const { player } = playback
  useEffect(() => {
    // Belongs to one subscription. After the end has been reported, later news from the same
    // player neither moves the bar nor calls onEnd again.
    let isOver = false
    return player?.listen(() => {
      const { position, duration, hasEnded } = player.facts
      // Until the duration is known, the division below would give no usable scale.
      if (isOver || duration === 0) return
      // At second 3 of 12 the bar stands at scaleX(0.25); a position slightly past the duration
      // still gives 1.
      bar.current!.style.transform = `scaleX(${Math.min(1, position / duration)})`
      isOver = hasEnded
      if (isOver) end()
    })
  }, [player, bar])
  return (
    <>
      <div ref={place} className={styles.video} data-shown={hasPicture || undefined} />
      {phase === 'failed' && <p className={styles.failed}>{t.failed}</p>}
    </>
  )
}

function VideoAhead({ video }: { video: VideoAttachment }) {
  const { expect } = useWatch(videoAheadProvider)
  // What expect returns becomes the cleanup, run when the video changes or this unmounts.
  useEffect(() => expect(video), [expect, video])
  return null
}
