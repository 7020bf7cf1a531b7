import { type RefCallback, useMemo, useRef, useState } from 'react'
import { followGesture } from '@/platform/gestures'
import type { VideoPlayback } from './video_playback'

export interface Scrub {
  /** In seconds: the place that a finger is looking for. */
  readonly target: number | undefined
  readonly move: (position: number) => void
  readonly end: () => void
  /** On the picture a finger is held and then drawn: all the way across is the whole video. */
  readonly follow: RefCallback<HTMLElement>
}

/** The finger that looks for a place in the video, on its bar or on its picture. */
export function useScrub(playback: VideoPlayback): Scrub {
  const [target, setTarget] = useState<number>()
  const search = useRef<{ position: number; goTo: (position: number) => void }>(undefined)
  const operations = useMemo(() => {
    const move = (position: number) => {
      search.current = { position, goTo: search.current?.goTo ?? playback.scrub() }
      setTarget(position)
    }
    const end = () => {
      search.current?.goTo(search.current.position)
      search.current = undefined
      setTarget(undefined)
    }
    const follow = (picture: HTMLElement) => {
      let landed = { x: 0, position: 0 }
      const look = ({ clientX }: PointerEvent) => {
        const duration = playback.player?.facts.duration ?? 0
        if (duration === 0) return
        const way = (clientX - landed.x) / picture.clientWidth
        move(Math.min(duration, Math.max(0, landed.position + way * duration)))
      }
      return followGesture(picture, {
        holds: true,
        stopsScrolling: true,
        start([finger]) {
          landed = { x: finger.clientX, position: playback.player?.facts.position ?? 0 }
          look(finger)
        },
        move: ([finger]) => look(finger),
        end,
      })
    }
    return { move, end, follow }
  }, [playback])
  return { target, ...operations }
}
