import type { LiveEvent } from './live_event'
import type { LiveChatMessage, LiveStreamDetails } from './stream_details'

/** What the member knows of a stream that they have opened, in whatever role. */
export interface LiveRoomState extends Omit<LiveStreamDetails, 'guestStanding'> {
  /** What was said since the member came, the oldest first. */
  readonly messages: readonly LiveChatMessage[]
  /** The stream is over, or the member may not watch it any more. */
  readonly ended: boolean
  /** The stream goes on without the member: they were turned out of it. */
  readonly banned?: boolean
}

const mostMessages = 200

export const asEnded = (room: LiveRoomState): LiveRoomState => ({
  ...room,
  stream: { ...room.stream, status: 'ended' },
  ended: true,
})

export const asBanned = (room: LiveRoomState): LiveRoomState => ({ ...room, banned: true, ended: true })

/** Whether the member is on air, by whichever phone. */
export const isAmongStage = ({ stream, ended }: LiveRoomState, memberId: string | undefined) =>
  !ended && [stream.host, ...stream.guests].some(({ id }) => id === memberId)

export const withoutMessage = (room: LiveRoomState, id: string): LiveRoomState => ({
  ...room,
  messages: room.messages.filter(each => each.id !== id),
})

/** The service gives ids in the order in which all others read: the answer to an own line may come long after it. */
export function withMessage(room: LiveRoomState, message: LiveChatMessage): LiveRoomState {
  const { messages, chatAfter } = room
  const isNews = message.id > chatAfter && !messages.some(each => each.id === message.id)
  if (!isNews) return room
  const place = messages.findLastIndex(each => each.id < message.id) + 1
  return { ...room, messages: messages.toSpliced(place, 0, message).slice(-mostMessages) }
}

/** `newest`: a page of what was said since the member came, the newest first. */
export function withPage(room: LiveRoomState, newest: readonly LiveChatMessage[]): LiveRoomState {
  const page = newest.filter(each => each.id > room.chatAfter).reverse()
  const first = page[0]
  // What is as young as the page and isn't in it has been deleted.
  const before = first ? room.messages.filter(each => each.id < first.id) : []
  return { ...room, messages: [...before, ...page].slice(-mostMessages) }
}

/** The room after an event of this stream. */
export function withEvent(room: LiveRoomState, event: LiveEvent): LiveRoomState {
  const { stream } = room
  switch (event.kind) {
    case 'chat':
      return withMessage(room, event.message)
    case 'chatDeleted':
      return withoutMessage(room, event.messageId)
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
