import { realtimeEvents } from '@/core/realtime/realtime_events'
import { type LiveChatMessage, readLiveChatMessage } from '../domain/live_room'
import { type LiveStream, readLiveStream } from '../domain/live_stream'

/** What happens in the streams that the member may see, and in the room of one that they have opened. */
export type LiveEvent =
  | { readonly kind: 'started'; readonly streamId: string; readonly stream: LiveStream }
  | { readonly kind: 'ended'; readonly streamId: string }
  | { readonly kind: 'chat'; readonly streamId: string; readonly message: LiveChatMessage }
  | {
      readonly kind: 'viewers'
      readonly streamId: string
      readonly viewers: number
      readonly peakViewers: number
    }
  /** The host's. */
  | { readonly kind: 'microphone'; readonly streamId: string; readonly on: boolean }
  | {
      readonly kind: 'title'
      readonly streamId: string
      readonly title: string
      readonly revision: number
    }
  | {
      readonly kind: 'banner'
      readonly streamId: string
      /** Undefined: there is none any more. */
      readonly text: string | undefined
      readonly revision: number
    }

export const liveEventsProvider = realtimeEvents<LiveEvent>('liveEvents', {
  'live:started': json => {
    const stream = json.object('stream', readLiveStream)
    return { kind: 'started', streamId: stream.id, stream }
  },
  'live:ended': json => ({ kind: 'ended', streamId: json.text('streamId') }),
  'live:chat': json => {
    const message = json.object('message', readLiveChatMessage)
    return { kind: 'chat', streamId: message.streamId, message }
  },
  'live:viewers': json => ({
    kind: 'viewers',
    streamId: json.text('streamId'),
    viewers: json.integer('viewers'),
    peakViewers: json.integer('peakViewers'),
  }),
  'live:microphone': json => ({
    kind: 'microphone',
    streamId: json.text('streamId'),
    on: json.boolean('on'),
  }),
  'live:title': json => ({
    kind: 'title',
    streamId: json.text('streamId'),
    title: json.text('title'),
    revision: json.integer('revision'),
  }),
  'live:banner': json => ({
    kind: 'banner',
    streamId: json.text('streamId'),
    text: json.optional.text('text'),
    revision: json.integer('revision'),
  }),
})
