import { useCallback, useLayoutEffect, useRef, useSyncExternalStore } from 'react'
import { Events } from '@/core/events'
import type { PlayerVideo, RoomVideo } from '@/core/livekit/room_video'
import styles from './room_video_view.module.css'

/** For each track, the element that shows it, or the last picture that was seen of it. */
const seen = new WeakMap<RoomVideo['track'], HTMLVideoElement | OffscreenCanvas>()

/** The camera's picture at this moment, if it is shown anywhere. */
export async function stillOf({ track }: RoomVideo): Promise<ImageBitmap | undefined> {
  const video = seen.get(track)
  const isThere = video instanceof HTMLVideoElement && video.readyState >= video.HAVE_CURRENT_DATA
  return isThere ? createImageBitmap(video) : undefined
}

/** The tracks of which a picture has come. */
const begun = new WeakSet<RoomVideo['track']>()
const beginnings = new Events<void>()

/**
 * Whether there is a picture yet: a view is empty until the first one comes, and what stood in its place stays that
 * long. A player is only shown once it has one.
 */
export function useHasBegun(video: RoomVideo | PlayerVideo | undefined): boolean {
  const listen = useCallback((heard: () => void) => beginnings.listen(heard), [])
  return useSyncExternalStore(
    listen,
    () => video !== undefined && ('player' in video || begun.has(video.track)),
  )
}

/** A picture of a media room fills its place. */
export function RoomVideoView({ video }: { video: RoomVideo | PlayerVideo }) {
  return 'player' in video ? <PlayerPicture {...video} /> : <TrackPicture {...video} />
}

/** For each player, the canvas at the place where it was shown last. */
const left = new WeakMap<PlayerVideo['player'], HTMLCanvasElement>()

function PlayerPicture({ player }: PlayerVideo) {
  const place = useRef<HTMLDivElement>(null)
  const still = useRef<HTMLCanvasElement>(null)
  useLayoutEffect(() => {
    // The player leaves its last place, which may still be sliding off the screen: a still picture stays there.
    const before = left.get(player)
    if (before) draw(player.element, before)
    left.set(player, still.current!)
    player.showIn(place.current!)
  }, [player])
  return (
    <div ref={place} className={styles.picture}>
      <canvas ref={still} />
    </div>
  )
}

function TrackPicture({ track, mirrored, hidden }: RoomVideo) {
  const picture = useRef<HTMLVideoElement>(null)
  const still = useRef<HTMLCanvasElement>(null)
  useLayoutEffect(() => {
    const video = picture.current!
    // A new element is empty until the next picture comes. Behind it lies the last one, wherever that was shown.
    draw(seen.get(track), still.current!)
    seen.set(track, video)
    track.attach(video)
    return () => {
      if (seen.get(track) === video) seen.set(track, draw(video, new OffscreenCanvas(0, 0)))
      track.detach(video)
    }
  }, [track])
  const begin = () => {
    begun.add(track)
    beginnings.tell()
  }
  return (
    <div className={styles.picture} data-mirrored={mirrored || undefined} data-hidden={hidden || undefined}>
      <canvas ref={still} />
      <video ref={picture} playsInline muted disablePictureInPicture onLoadedData={begin} />
    </div>
  )
}

/** Copies the picture. A small copy is enough: it is seen for a blink. */
function draw<Canvas extends HTMLCanvasElement | OffscreenCanvas>(
  source: HTMLVideoElement | OffscreenCanvas | undefined,
  canvas: Canvas,
): Canvas {
  if (!source) return canvas
  const isVideo = source instanceof HTMLVideoElement
  const [width, height] = isVideo ? [source.videoWidth, source.videoHeight] : [source.width, source.height]
  if (width === 0) return canvas
  canvas.width = 480
  canvas.height = (480 * height) / width
  const context = canvas.getContext('2d') as CanvasRenderingContext2D | null
  context?.drawImage(source, 0, 0, canvas.width, canvas.height)
  return canvas
}
