import { sessionUserIdProvider } from '@/core/auth/session'
import { ApiException, isMissing } from '@/core/network/api_exception'
import { serviceClockProvider } from '@/core/network/service_clock'
import { realtimeClientProvider } from '@/core/realtime/realtime_client'
import { accountValue } from '@/core/values/account_value'
import { LoadedValue } from '@/core/values/loaded_value'
import { allowanceNewsProvider } from '@/features/moderation/data/moderation_events'
import type { UserSummary } from '@/features/people/domain/user_summary'
import { controllerFamily, family } from '@/platform/container/container'
import { after } from '@/platform/time/timers'
import { liveEventsProvider } from '../data/live_events'
import { liveNowChangesProvider } from '../data/live_now_changes'
import { type LiveRepository, liveRepositoryProvider } from '../data/live_repository'
import { type LiveWatching, liveWatchingProvider } from '../data/live_watching'
import { asBanned, asEnded, type LiveRoomState, withEvent } from '../domain/live_room_state'
import type { LiveStreamDetails } from '../domain/stream_details'
import { openStreamsProvider } from './open_streams'
import { ownStandingProvider } from './own_standing'

export const saysStreamEnded = (error: unknown) =>
  error instanceof ApiException && error.code === 'stream_ended'

export const saysBanned = (error: unknown) => error instanceof ApiException && error.code === 'live_banned'

interface Service {
  readonly details: LiveRepository['details']
  readonly watching: Pick<LiveWatching, 'hears' | 'watch'>
}

/** `held`: what was known before. What is over stays so; whoever was turned out may be let back. */
async function readRoom(
  streamId: string,
  { details, watching }: Service,
  held: LiveRoomState | undefined,
): Promise<LiveRoomState> {
  if (held?.ended && !held.banned) return held
  const hears = watching.hears(streamId)
  const first = await details(streamId)
  const chatAfter = held?.chatAfter ?? first.chatAfter
  const roomOf = ({ guestStanding: _, ...rest }: LiveStreamDetails): LiveRoomState => ({
    ...rest,
    chatAfter,
    ended: false,
  })
  if (first.stream.status === 'ended') return asEnded(roomOf(first))
  const audience = await watching.watch(streamId)
  // Read only after joining the audience: what happened in between would be neither in the answer nor heard.
  const room = roomOf(hears ? first : await details(streamId))
  const { stream } = room
  if (stream.status === 'ended') return asEnded(room)
  // `stream` doesn't count a newcomer yet, but the audience does. Who looks again was counted in long ago.
  const { viewers } = !held && audience?.ok ? audience : stream
  return { ...room, stream: { ...stream, viewers }, ended: audience?.ok === false }
}

/** A stream while its screen is open. Who opens it is in its audience, until they leave or it is over. */
export const liveRoomProvider = controllerFamily('liveRoom', (ref, streamId: string) => {
  const watching = ref.watch(liveWatchingProvider)
  const memberId = ref.watch(sessionUserIdProvider)
  /** The member watches another stream, above this one. */
  let isElsewhere = false
  let hasFailed = false
  const repository = ref.watch(liveRepositoryProvider)
  const standing = ref.watch(ownStandingProvider(streamId).controller)
  const service: Service = {
    async details(id) {
      const reading = repository.details(id)
      void standing.read(reading)
      const details = await reading
      // Hosts are in their stream before it can be read: the first words were said to them.
      const isLate = hasFailed && details.stream.host.id === memberId
      return isLate ? { ...details, chatAfter: '' } : details
    },
    watching: {
      hears: id => watching.hears(id),
      // Whoever has left meanwhile is not in the audience.
      watch: async id => (ref.isCurrent && !isElsewhere ? watching.watch(id) : undefined),
    },
  }
  const room: LoadedValue<LiveRoomState> = new LoadedValue(async () => {
    const { value: held } = room.state
    try {
      return await readRoom(streamId, service, held)
    } catch (error) {
      hasFailed = true
      // The member was banned while the line was gone.
      if (held && saysBanned(error)) return asBanned(held)
      // The stream is gone for this member, and may go on for others.
      if (held && isMissing(error)) return { ...held, ended: true }
      throw error
    }
  })
  ref.onDispose(() => watching.unwatch(streamId))
  ref.onDispose(standing.doubts.listen(() => room.upkeep.mayHaveChanged()))
  ref.onDispose(
    ref.watch(liveEventsProvider).listen(event => {
      if (event.streamId !== streamId) return
      room.update(state => withEvent(state, event))
      if (event.kind === 'ended' || event.kind === 'banned') watching.unwatch(streamId)
    }),
  )
  ref.onDispose(
    ref.watch(liveNowChangesProvider).listen(change => {
      const isLetBack = room.state.value?.banned && change([]).some(({ id }) => id === streamId)
      if (isLetBack) room.upkeep.mayHaveChanged()
    }),
  )
  // First back into the audience, then read again: the other way round, what is said meanwhile would be missed.
  const lookAgain = () => room.upkeep.mayHaveChanged()
  ref.onDispose(
    ref
      .watch(realtimeClientProvider)
      .connected.listen(() => void watching.watchAgain(streamId).then(lookAgain)),
  )
  ref.listen(openStreamsProvider, (open, before) => {
    // Hosts who have looked at their own stream as others see it are still on air when they close that.
    const isOwn = room.state.value?.stream.host.id === memberId
    const isOpen = isOwn || open.some(each => each.streamId === streamId)
    if (isOpen && isElsewhere) {
      isElsewhere = false
      lookAgain()
    } else if (!isOpen && before?.some(each => each.streamId === streamId)) {
      isElsewhere = true
      watching.unwatch(streamId)
    }
  })
  return accountValue(ref, room, allowanceNewsProvider)
})

/** The member may not write in the chat, and until when. Undefined once that is over. */
export const liveMuteProvider = family('liveMute', (ref, streamId: string) => {
  const mute = ref.watch(liveRoomProvider(streamId), ({ value }) => value?.mute)
  if (!mute?.until) return mute
  const left = mute.until.getTime() - ref.read(serviceClockProvider).now()
  if (left <= 0) return undefined
  ref.onDispose(after(left, () => ref.invalidateSelf()))
  return mute
})

/** The stream as its room knows it. A host has no id yet before the stream begins. */
export const liveStreamProvider = family('liveStream', (ref, streamId: string | undefined) =>
  streamId === undefined ? undefined : ref.watch(liveRoomProvider(streamId), ({ value }) => value?.stream),
)

const nobody: readonly UserSummary[] = []

/** Who is on stage with the host. */
export const liveGuestsProvider = family(
  'liveGuests',
  (ref, streamId: string | undefined) =>
    ref.watch(liveStreamProvider(streamId), stream => stream?.guests) ?? nobody,
)
