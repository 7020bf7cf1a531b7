import { useCallback, useSyncExternalStore } from 'react'
import type { LiveVideos, WatchedMedia } from '../../domain/live_media'

const none: LiveVideos = { guests: {} }

/** The pictures of a stream, as they come and go. */
export function useLiveVideos(media: WatchedMedia | undefined): LiveVideos {
  const listen = useCallback((heard: () => void) => media?.listenToVideos(heard) ?? (() => {}), [media])
  return useSyncExternalStore(listen, () => media?.videos ?? none)
}
