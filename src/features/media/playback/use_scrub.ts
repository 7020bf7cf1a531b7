import { type RefCallback, useMemo, useRef, useState } from 'react'
import { followGesture } from '@/platform/touch/gestures'
import type { VideoPlayback } from './video_playback'

export interface Scrub {
  /** In seconds: the place that a finger is looking for. */
  readonly target: number | undefined
  /** On the bar, the place is where the finger is. */
  readonly followOnBar: RefCallback<HTMLElement>
  /** On the picture a finger is held and then drawn: all the way across is the whole video. */
  readonly followOnPicture: RefCallback<HTMLElement>
}

/** The finger that looks for a place in the video, on its bar or on its picture. */
export function useScrub(playback: VideoPlayback): Scrub {
  const [target, setTarget] = useState<number>()
  const search = useRef<{ position: number; goTo: (position: number) => void }>(undefined)
  const operations = useMemo(() => {
    const facts = () => playback.player?.facts ?? { position: 0, duration: 0 }
    const move = (share: number) => {
      const { duration } = facts()
      if (duration === 0) return
      const position = duration * Math.min(1, Math.max(0, share))
      search.current = { position, goTo: search.current?.goTo ?? playback.scrub() }
      setTarget(position)
    }
    const end = () => {
      search.current?.goTo(search.current.position)
      search.current = undefined
      setTarget(undefined)
    }
    const followOnBar = (bar: HTMLElement) => {
      const look = ([{ clientX }]: readonly [PointerEvent, PointerEvent?]) => {
        const { left, width } = bar.getBoundingClientRect()
        move((clientX - left) / width)
      }
      return followGesture(bar, {
        fits: (dx, dy) => Math.abs(dx) > Math.abs(dy),
        taps: true,
        start: look,
        move: look,
        end,
      })
    }
    const followOnPicture = (picture: HTMLElement) => {
      let landed = { x: 0, share: 0 }
      const look = ({ clientX }: PointerEvent) =>
        move(landed.share + (clientX - landed.x) / picture.clientWidth)
      return followGesture(picture, {
        holds: true,
        stopsScrolling: true,
        start([finger]) {
          const { position, duration } = facts()
          landed = { x: finger.clientX, share: position / duration }
          look(finger)
        },
        move: ([finger]) => look(finger),
        end,
      })
    }
    return { followOnBar, followOnPicture }
  }, [playback])
  return { target, ...operations }
}
