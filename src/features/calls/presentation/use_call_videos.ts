import { useCallback, useSyncExternalStore } from 'react'
import { useOperations, useWatch } from '@/platform/container/react'
import type { CallActive } from '../domain/call_session'
import { ownVideoIsLargeProvider } from './call_video_selection'

/** The pictures of a call, and which of them is the large one. */
export function useCallVideos({ call, media }: CallActive) {
  const listen = useCallback((heard: () => void) => media.listenToVideos(heard), [media])
  const { local, remote } = useSyncExternalStore(listen, () => media.videos)
  const { swap } = useOperations(ownVideoIsLargeProvider(call.id))
  const isOwnLarge = useWatch(ownVideoIsLargeProvider(call.id)) && local !== undefined
  return { local, remote, isOwnLarge, large: isOwnLarge ? local : remote, swap }
}
