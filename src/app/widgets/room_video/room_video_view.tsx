import { useLayoutEffect, useRef } from 'react'
import type { RoomVideo } from '@/core/livekit/room_video'
import { after } from '@/platform/timers'
import styles from './room_video_view.module.css'

/** What shows each track, or has shown it a moment ago. */
const shown = new WeakMap<RoomVideo['track'], HTMLVideoElement | OffscreenCanvas>()

/** A picture of a media room fills its place. */
export function RoomVideoView({ video: { track, mirrored, hidden } }: { video: RoomVideo }) {
  const picture = useRef<HTMLVideoElement>(null)
  const still = useRef<HTMLCanvasElement>(null)
  useLayoutEffect(() => {
    const video = picture.current!
    // A new element is black until the next picture comes: below it lies the last one, wherever that was shown.
    draw(shown.get(track), still.current!)
    shown.set(track, video)
    track.attach(video)
    return () => {
      if (shown.get(track) === video) keepStill(track, video)
      track.detach(video)
    }
  }, [track])
  return (
    <div className={styles.picture} data-mirrored={mirrored || undefined} data-hidden={hidden || undefined}>
      <canvas ref={still} />
      <video ref={picture} playsInline muted disablePictureInPicture />
    </div>
  )
}

/** In pixels: it is seen for a blink. */
const stillWidth = 480

function draw(
  source: HTMLVideoElement | OffscreenCanvas | undefined,
  target: HTMLCanvasElement | OffscreenCanvas,
) {
  const [width, height] =
    source instanceof HTMLVideoElement
      ? [source.videoWidth, source.videoHeight]
      : [source?.width, source?.height]
  if (!source || !width || !height) return
  target.width = stillWidth
  target.height = (stillWidth * height) / width
  const context = target.getContext('2d') as
    | CanvasRenderingContext2D
    | OffscreenCanvasRenderingContext2D
    | null
  context?.drawImage(source, 0, 0, target.width, target.height)
}

function keepStill(track: RoomVideo['track'], video: HTMLVideoElement) {
  const still = new OffscreenCanvas(1, 1)
  draw(video, still)
  shown.set(track, still)
  after(1_000, () => shown.get(track) === still && shown.delete(track))
}
