import { useEffect, useRef } from 'react'
import { useWatch } from '@/platform/container/react'
import { useLife } from '@/platform/navigation/use_page'
import { playbackFocusProvider } from './playback_focus'

/** For a `<video>` without sound that moves by itself, once it has its address and while it can be seen. */
export function useSilentFilm(address: string | undefined) {
  const mayPlay = useWatch(playbackFocusProvider)
  const { isPainted } = useLife()
  const plays = mayPlay && isPainted
  const video = useRef<HTMLVideoElement>(null)
  useEffect(() => {
    if (!address) return
    // Some phones let nothing start by itself while they save power: then its poster stays.
    if (plays) video.current!.play().catch(() => {})
    else video.current!.pause()
  }, [address, plays])
  return video
}
