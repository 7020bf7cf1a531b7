/*
 * Combines the room, the lists of those who keep order, the rules of the chat and the stage into
 * one set of facts about a member and somebody else. All sources are watched, so a change in one
 * yields new facts. What is not known stays undefined instead of turning into a no.
 */
import { sessionUserIdProvider } from '@/core/auth/session'
import { family } from '@/platform/container/container'
import { liveMuteProvider, liveRoomProvider } from '../../presentation/live_room'
import { liveSeatsProvider } from '../../stage/presentation/live_seats'
import type { PersonFacts } from '../domain/person_actions'
import { chatSpeechProvider } from './chat_speech'
import { isOrderKeptProvider, liveKeepingProvider } from './live_order'

/** How the member stands to somebody in a stream. */
export const personFactsProvider = family(
  'livePersonFacts',
  (ref, { streamId, userId }: { streamId: string; userId: string }): PersonFacts => {
    const myId = ref.watch(sessionUserIdProvider)
    const { value: room } = ref.watch(liveRoomProvider(streamId))
    const { moderators, restrictions } = ref.watch(liveKeepingProvider(streamId))
    const { value: speech } = ref.watch(chatSpeechProvider(streamId))
    const isTheirs = (each: { id: string }) => each.id === userId
    // Undefined while the restrictions are unknown, and then so are `isMuted` and `ban`. Once they
    // are loaded, somebody without an entry gives an empty list: false and 'none'.
    const theirs = restrictions?.filter(each => each.user.id === userId)
    const hostId = room?.stream.host.id
    // Without the first check, a room not loaded and a missing session would be equal, both being
    // undefined.
    const isHost = hostId !== undefined && hostId === myId
    // Watched only for the host of a stream that has not ended; for others invitations stay
    // unknown, and `standing` can only be 'onAir' or 'none'.
    const stage = isHost && !room?.ended ? ref.watch(liveSeatsProvider(streamId)).value : undefined
    // The host's list of the stage may be missing, and the room knows who is there, too.
    const guests = stage?.guests ?? room?.stream.guests
    return {
      isMe: userId === myId,
      isHost,
      areHost: hostId === userId,
      isKeeper: ref.watch(isOrderKeptProvider(streamId)),
      isModerator: moderators?.some(isTheirs),
      isMuted: theirs?.some(each => each.kind === 'mute'),
      ban: theirs && (theirs.find(each => each.kind === 'ban')?.scope ?? 'none'),
      standing: guests?.some(isTheirs) ? 'onAir' : stage?.invites.some(isTheirs) ? 'invited' : 'none',
      isVoiced: speech?.all === false ? speech.userIds.includes(userId) : undefined,
      mayWrite: room?.ended === false && !ref.watch(liveMuteProvider(streamId)),
    }
  },
)
