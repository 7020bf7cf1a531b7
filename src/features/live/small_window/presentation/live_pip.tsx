/*
 * Gives each open stream its small window, and loads the code of a window only when a stream of
 * its kind is there; a stream without an id is the member's own.
 */
import { late } from '@/app/widgets/late/late'
import { useWatch } from '@/platform/container/react'
import { openStreamsProvider, placeOf } from '../../presentation/open_streams'

const noWait = () => null
const OwnWindow = late(() => import('./own_stream_window'), noWait, { isRare: true })
const WatchedWindow = late(() => import('./watched_stream_window'), noWait, { isRare: true })

/** The small windows of streams. Who opens none loads nothing of them. */
export function LivePip() {
  const streams = useWatch(openStreamsProvider)
  return streams.map(stream => {
    const { streamId, page } = stream
    const place = { ...placeOf(stream, streams), page }
    // The fixed key 'own' keeps that window mounted while other streams open and close.
    return streamId === undefined ? (
      <OwnWindow key="own" {...place} />
    ) : (
      <WatchedWindow key={streamId} streamId={streamId} {...place} />
    )
  })
}
