/*
 * Brings a host's media into a room and gets the service's confirmation, for a first start as well
 * as for a return after the connection was lost. Both ways hand an attempt to `rejoinOnSchedule`
 * and keep in closure variables what has already succeeded, so a retry resumes at the step that
 * failed. Media goes out before the confirmation is asked for.
 */
import { MediaOwnership } from '@/core/livekit/media_ownership'
import type { RoomConnection } from '@/core/livekit/room_connection'
import { ApiException } from '@/core/network/api_exception'
import { type LiveMedia, LiveMediaException } from '../../domain/live_media'
import { rejoinDelays, rejoinOnSchedule } from '../live_rejoin'
import type { HostNeeds } from './host_needs'

type Service = HostNeeds['service']

export const ownershipOf = (streamId: string, connection: RoomConnection, service: Service) =>
  new MediaOwnership(streamId, connection, {
    confirm: connectionId => service.ready(streamId, connectionId),
    abandon: connectionId => service.abandon(streamId, connectionId),
    hangUp: connectionId => service.end(streamId, connectionId, { closing: true }),
  })

interface Start {
  readonly media: LiveMedia
  readonly microphoneOn: () => boolean
  readonly isWanted: () => boolean
}

/** Sends the picture, until the service says that it is on air. */
export function goOnAir(ownership: MediaOwnership, { media, microphoneOn, isWanted }: Start) {
  let isPublished = false
  const attempt = async () => {
    // A retry after a failed confirmation skips this while the room is still connected; if the
    // room has dropped meanwhile, the media is published again.
    if (!(isPublished && media.isRoomConnected)) await media.publish(ownership.connection, microphoneOn)
    isPublished = true
    if (isWanted()) await ownership.confirm()
  }
  // The first delay is replaced by 0 and the others stay, so a start doesn't wait before its first
  // attempt.
  return rejoinOnSchedule(attempt, isWanted, [0, ...rejoinDelays().slice(1)])
}

interface Return extends Start {
  /** The connection that counts from now on. */
  readonly owned: (ownership: MediaOwnership) => void
  readonly release: (ownership: MediaOwnership) => Promise<void>
}

/** The same for a stream that was on air: it needs a new way into its room. */
export function returnOnAir(lost: MediaOwnership, service: Service, host: Return) {
  const { media, isWanted, owned } = host
  let next: MediaOwnership | undefined
  let isPublished = false
  const attempt = async () => {
    if (!next) {
      const { connectionId } = lost.connection
      const { playback } = await service.join(lost.id, { back: true, retry: false, connectionId })
      if (playback.kind !== 'webrtc') throw new LiveMediaException('no room to send to')
      next = ownershipOf(lost.id, playback.connection, service)
      // The wish may have ended while `join` was under way. The new ownership then goes to
      // `release` and never to `owned`, so it doesn't become the connection that counts.
      if (!isWanted()) return host.release(next)
      owned(next)
    }
    if (!(isPublished && media.isRoomConnected)) await media.republish(next.connection, host.microphoneOn)
    isPublished = true
    if (!isWanted()) return
    try {
      await next.confirm()
    } catch (error) {
      // An expired preparation makes the new connection useless: the lost one counts again, and
      // clearing `next` lets the following attempt join afresh. It is rethrown as a
      // `LiveMediaException`, which the schedule retries.
      if (!(error instanceof ApiException && error.code === 'live_preparation_expired')) throw error
      owned(lost)
      next = undefined
      isPublished = false
      throw new LiveMediaException('prepared for too long', { cause: error })
    }
  }
  return rejoinOnSchedule(attempt, isWanted)
}
