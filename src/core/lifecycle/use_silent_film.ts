import { useEffect, useRef } from 'react'
import { useWatch } from '@/platform/container/react'
import { useLife } from '@/platform/navigation/use_page'
import { playbackFocusProvider } from './playback_focus'

/**
 * For a `<video>` without sound that plays over and over by itself, once it has its address and while it can be seen.
 * Not by `loop`, over which some WebKits stumble.
 */
export function useSilentFilm(address: string | undefined) {
  const mayPlay = useWatch(playbackFocusProvider)
  const { isPainted } = useLife()
  const plays = mayPlay && isPainted
  const video = useRef<HTMLVideoElement>(null)
  useEffect(() => {
    if (!address) return
    const element = video.current!
    if (!plays) return element.pause()
    // Some phones let nothing start by itself while they save power: then the film's poster stays.
    const play = () => void element.play().catch(() => {})
    play()
    element.addEventListener('ended', play)
    return () => element.removeEventListener('ended', play)
  }, [address, plays])
  return video
}
