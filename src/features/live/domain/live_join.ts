/*
 * Reads the service's answer to joining a stream: the stream itself, the way it is played and
 * whether the member is on stage.
 */
import { FormatError, type Json } from '@/core/json'
import { type RoomConnection, readRoomConnection } from '@/core/livekit/room_connection'
import { type LiveStream, readLiveStream } from './live_stream'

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

/**
 * A missing onAir counts as false, so the member then merely watches.
 */
export const readLiveJoin = (json: Json): LiveJoin => ({
  stream: json.object('stream', readLiveStream),
  playback: json.object('playback', readPlayback),
  onAir: json.optional.boolean('onAir') ?? false,
})

/**
 * The kind decides which other field is read. An unknown kind throws, so the whole join fails
 * rather than yielding a stream without playback.
 */
function readPlayback(json: Json): LivePlayback {
  const kind = json.text('kind')
  if (kind === 'webrtc') return { kind, connection: json.object('connection', readRoomConnection) }
  if (kind === 'hls') return { kind, url: json.url('url').href }
  throw new FormatError(`Unknown playback kind ${kind}`)
}
