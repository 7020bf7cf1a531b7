import { MediaOwnership } from '@/core/livekit/media_ownership'
import type { RoomConnection } from '@/core/livekit/room_connection'
import { ApiException } from '@/core/network/api_exception'
import { type LiveMedia, LiveMediaException } from '../../domain/live_media'
import { rejoinDelays, rejoinOnSchedule } from '../../presentation/live_rejoin'
import type { HostNeeds } from './host_needs'

type Needs = Pick<HostNeeds, 'service' | 'sayEnd'>

export const ownershipOf = (streamId: string, connection: RoomConnection, { service, sayEnd }: Needs) =>
  new MediaOwnership(streamId, connection, {
    confirm: connectionId => service.ready(streamId, connectionId),
    abandon: connectionId => sayEnd({ streamId, connectionId, isUnused: true }),
    hangUp: connectionId => sayEnd({ streamId, connectionId: connectionId ?? null, isUnused: false }),
  })

interface Start {
  readonly media: LiveMedia
  readonly isWanted: () => boolean
}

/** Sends the picture, until the service says that it is on air. `prepare`: what has to be known before. */
export function goOnAir(
  ownership: MediaOwnership,
  { media, isWanted, prepare }: Start & { prepare: () => Promise<void> },
) {
  let isPublished = false
  const attempt = async () => {
    if (!(isPublished && media.isRoomConnected)) {
      await prepare()
      await media.publish(ownership.connection)
    }
    isPublished = true
    if (isWanted()) await ownership.confirm()
  }
  return rejoinOnSchedule(attempt, isWanted, [0, ...rejoinDelays().slice(1)])
}

interface Return extends Start {
  /** Hears of the new connection to the room; undefined when it has expired before it was confirmed. */
  readonly prepares: (ownership: MediaOwnership | undefined) => void
}

/** The same for a stream that was on air, by a new connection. Until that is confirmed, the lost one counts. */
export function returnOnAir(lost: MediaOwnership, needs: Needs, host: Return) {
  const { media, isWanted, prepares } = host
  let next: MediaOwnership | undefined
  let isPublished = false
  const attempt = async () => {
    if (!next) {
      const { connectionId } = lost.connection
      const { playback } = await needs.service.join(lost.id, { back: true, retry: false, connectionId })
      if (playback.kind !== 'webrtc') throw new LiveMediaException('no room to send to')
      next = ownershipOf(lost.id, playback.connection, needs)
      prepares(next)
      if (!isWanted()) return
    }
    if (!(isPublished && media.isRoomConnected)) await media.publish(next.connection)
    isPublished = true
    if (!isWanted()) return
    try {
      await next.confirm()
    } catch (error) {
      if (!(error instanceof ApiException && error.code === 'live_preparation_expired')) throw error
      prepares(undefined)
      next = undefined
      isPublished = false
      throw new LiveMediaException('prepared for too long', { cause: error })
    }
  }
  return rejoinOnSchedule(attempt, isWanted)
}
