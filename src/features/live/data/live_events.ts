import { realtimeEvents } from '@/core/realtime/realtime_events'
import type { LiveEvent } from '../domain/live_event'
import { readLiveChatMessage } from '../domain/live_room'

export const liveEventsProvider = realtimeEvents<LiveEvent>('liveEvents', {
  'live:ended': json => ({ kind: 'ended', streamId: json.text('streamId') }),
  'live:chat': json => {
    const message = json.object('message', readLiveChatMessage)
    return { kind: 'chat', streamId: message.streamId, message }
  },
  'live:chat:deleted': json => ({
    kind: 'chatDeleted',
    streamId: json.text('streamId'),
    messageId: json.text('messageId'),
  }),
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
