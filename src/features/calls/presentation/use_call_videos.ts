/*
 * Follows the streams of an active call and combines them with the member's choice of the large
 * one. In other phases there are no streams.
 */
import { useCallback, useSyncExternalStore } from 'react'
import { useOperations, useWatch } from '@/platform/container/react'
import type { CallVideos } from '../domain/call_media'
import type { CallSession } from '../domain/call_session'
import { ownVideoIsLargeProvider } from './call_video_selection'

/**
 * One shared object, because useSyncExternalStore compares snapshots by identity and a new one
 * each time would render without end.
 */
const noVideos: CallVideos = {}

/** The pictures of a call, and which of them is the large one. */
export function useCallVideos(session: CallSession) {
  const { media, call } = session.phase === 'active' ? session : {}
  const listen = useCallback((heard: () => void) => media?.listenToVideos(heard) ?? (() => {}), [media])
  const { local, remote } = useSyncExternalStore(listen, () => media?.videos ?? noVideos)
  const selection = ownVideoIsLargeProvider(call?.id)
  const { swap } = useOperations(selection)
  // The choice counts only while there is an own picture.
  const isOwnLarge = useWatch(selection) && local !== undefined
  return { local, remote, isOwnLarge, large: isOwnLarge ? local : remote, swap }
}
