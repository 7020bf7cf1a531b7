import { Events } from '@/core/events'
import { realtimeEvents } from '@/core/realtime/realtime_events'
import { provider } from '@/platform/container/container'
import { type LiveStream, readLiveStream } from '../domain/live_stream'

export type LiveNowChange = (streams: readonly LiveStream[]) => readonly LiveStream[]

export const without =
  (id: string): LiveNowChange =>
  streams =>
    streams.filter(each => each.id !== id)

/** The ids of streams that are over for somebody who has opened them, whatever way they have heard of it. */
export const streamEndsProvider = provider('streamEnds', () => new Events<string>(), { keepAlive: true })

/** Each event as the change that it makes to a list of streams on air. */
export const liveNowChangesProvider = realtimeEvents<LiveNowChange>('liveNowChanges', {
  'live:started': json => {
    const stream = json.object('stream', readLiveStream)
    return streams => [stream, ...without(stream.id)(streams)]
  },
  'live:ended': json => without(json.text('streamId')),
  'live:banned': json => without(json.text('streamId')),
})
