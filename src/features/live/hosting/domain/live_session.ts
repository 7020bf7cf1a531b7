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

/** By which way a stream comes to somebody who watches it. */
export type LivePlayback =
  | { readonly kind: 'webrtc'; readonly connection: RoomConnection }
  | { readonly kind: 'hls'; readonly url: string }

export interface LiveJoin {
  readonly stream: LiveStream
  readonly playback: LivePlayback
  /** The member is a guest on stage. */
  readonly onAir: boolean
}

export const readLiveJoin = (json: Json): LiveJoin => ({
  stream: json.object('stream', readLiveStream),
  playback: json.object('playback', readPlayback),
  onAir: json.optional.boolean('onAir') ?? false,
})

function readPlayback(json: Json): LivePlayback {
  const kind = json.text('kind')
  if (kind === 'webrtc') return { kind, connection: json.object('connection', readRoomConnection) }
  if (kind === 'hls') return { kind, url: json.url('url').href }
  throw new FormatError(`Unknown playback kind ${kind}`)
}
