/*
 * Gathers what is known of two people in one stream from the session, the room, the lists of its
 * keepers and the speech settings, and works it out anew when one of these changes. Facts whose
 * source has not arrived stay undefined rather than false.
 */
import { sessionUserIdProvider } from '@/core/auth/session'
import { family } from '@/platform/container/container'
import type { PersonFacts } from '../../domain/person_actions'
import { liveMuteProvider, liveRoomProvider } from '../live_room'
import { chatSpeechProvider } from '../speech/chat_speech'
import { liveKeepingProvider } from './live_order'

/** How the member stands to somebody in a stream. */
export const personFactsProvider = family(
  'livePersonFacts',
  (ref, { streamId, userId }: { streamId: string; userId: string }): PersonFacts => {
    const myId = ref.watch(sessionUserIdProvider)
    const { value: room } = ref.watch(liveRoomProvider(streamId))
    const { moderators, restrictions } = ref.watch(liveKeepingProvider(streamId))
    const { value: speech } = ref.watch(chatSpeechProvider(streamId))
    // Undefined while the restrictions are unknown, and then `isMuted` and `ban` are undefined
    // too. An empty list is an answer: not muted, and a ban of 'none'.
    const theirs = restrictions?.filter(each => each.user.id === userId)
    const hostId = room?.stream.host.id
    return {
      isMe: userId === myId,
      isHost: hostId === myId,
      areHost: hostId === userId,
      isKeeper: room?.canModerateChat === true,
      isModerator: moderators?.some(each => each.id === userId),
      isMuted: theirs?.some(each => each.kind === 'mute'),
      ban: theirs && (theirs.find(each => each.kind === 'ban')?.scope ?? 'none'),
      isVoiced: speech?.all === false ? speech.userIds.includes(userId) : undefined,
      mayWrite: room?.ended === false && !ref.watch(liveMuteProvider(streamId)),
    }
  },
)
