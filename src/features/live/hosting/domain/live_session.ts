import { FormatError, type Json } from '@/core/json'
import { type RoomConnection, readRoomConnection } from '@/core/livekit/room_connection'
import { type LiveStream, liveStatuses, readLiveStream } from '../../domain/live_stream'

/** The member's own stream, and their way into its room. */
export interface LiveSession {
  readonly stream: LiveStream
  readonly connection: RoomConnection
  /** The service went on with a stream that had lost its host. */
  readonly resumed: boolean
}

export const readLiveSession = (json: Json): LiveSession => ({
  stream: json.object('stream', readLiveStream),
  connection: json.object('connection', readRoomConnection),
  resumed: json.optional.boolean('resumed') ?? false,
})

const sources = ['camera', 'microphone'] as const

/** What reaches the service of a stream, as it says itself. */
export interface LivePublishingHealth {
  readonly status: LiveStream['status']
  readonly publishedSources: readonly (typeof sources)[number][]
}

export const readLivePublishingHealth = (json: Json): LivePublishingHealth => ({
  status: json.enum('status', liveStatuses),
  publishedSources: json.texts('publishedSources').map(text => {
    const source = sources.find(each => each === text)
    if (!source) throw new FormatError('Unknown live publication source')
    return source
  }),
})
