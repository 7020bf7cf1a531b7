import type { LiveEvent } from './live_event'
import type { LiveStreamDetails } from './stream_details'

/** What the member knows of a stream that they have opened, in whatever role. */
export interface LiveRoomState extends Omit<LiveStreamDetails, 'guestStanding'> {
  /** The stream is over, or the member may not watch it any more. */
  readonly ended: boolean
  /** The stream goes on without the member: they were turned out of it. */
  readonly banned?: boolean
}

export const asEnded = (room: LiveRoomState): LiveRoomState => ({
  ...room,
  stream: { ...room.stream, status: 'ended' },
  ended: true,
})

export const asBanned = (room: LiveRoomState): LiveRoomState => ({ ...room, banned: true, ended: true })

/** Whether the member is on air, by whichever phone. */
export const isAmongStage = ({ stream, ended }: LiveRoomState, memberId: string | undefined) =>
  !ended && [stream.host, ...stream.guests].some(({ id }) => id === memberId)

/** The room after an event of this stream. */
export function withEvent(room: LiveRoomState, event: LiveEvent): LiveRoomState {
  const { stream } = room
  switch (event.kind) {
    case 'moderator':
      return { ...room, canModerateChat: event.isModerator }
    case 'muted':
      return { ...room, mute: event.mute }
    case 'unmuted': {
      const { mute: _, ...rest } = room
      return rest
    }
    case 'banned':
      return asBanned(room)
    case 'viewers':
      return { ...room, stream: { ...stream, viewers: event.viewers, peakViewers: event.peakViewers } }
    case 'microphone':
      return { ...room, microphoneOn: event.on }
    case 'title': {
      const { title, revision: titleRevision } = event
      return titleRevision > stream.titleRevision
        ? { ...room, stream: { ...stream, title, titleRevision } }
        : room
    }
    case 'banner': {
      const { text, revision: bannerRevision } = event
      if (bannerRevision <= stream.bannerRevision) return room
      const { banner: _, ...rest } = stream
      return { ...room, stream: { ...rest, bannerRevision, ...(text !== undefined && { banner: text }) } }
    }
    case 'ended':
      return asEnded(room)
    case 'guests':
      return { ...room, stream: { ...stream, guests: event.guests } }
    case 'guestMicrophones':
      return { ...room, mutedGuestIds: event.mutedGuestIds }
    default:
      return room
  }
}
