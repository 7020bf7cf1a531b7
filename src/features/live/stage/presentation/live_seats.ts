/*
 * Keeps one stage as its host sees it and sends what the host does there. The acts go through #do
 * under a name, mostly the deed and a user id, with a function that makes the matching change to
 * the stage. Live events enter through hear, which first reports the named acts they settle and
 * then puts the event into the state. The providers at the end connect this to the event stream
 * and find people to invite.
 */
import { searchAsYouType } from '@/core/network/search_as_you_type'
import { accountValue } from '@/core/values/account_value'
import { LoadedValue } from '@/core/values/loaded_value'
import { readOnce } from '@/core/values/read_once'
import { searchMinProvider } from '@/features/people/domain/people_limits'
import type { UserSummary } from '@/features/people/domain/user_summary'
import { controllerFamily } from '@/platform/container/container'
import { swallowRestOfDoubleTap } from '@/platform/touch/double_tap'
import { liveEventsProvider } from '../../data/live_events'
import type { LiveEvent } from '../../domain/live_event'
import { type StageRepository, stageRepositoryProvider } from '../data/stage_repository'
import { type HostStage, withoutPerson, withPerson, withStageEvent } from '../domain/host_stage'

/** The stage as its host sees and fills it. */
export class LiveSeats extends LoadedValue<HostStage> {
  constructor(
    private readonly streamId: string,
    private readonly stage: StageRepository,
  ) {
    super(() => stage.ofHost(streamId))
  }

  readonly invite = async (user: UserSummary) => {
    // False before the first load too, so an invitation can be sent while the lists are still
    // unknown.
    if (this.#has('invites', user)) return
    const change = (stage: HostStage) => withPerson(stage, 'invites', user)
    await this.#do(`invite ${user.id}`, signal => this.stage.invite(this.streamId, user.id, signal), change)
  }

  readonly cancelInvitation = async (user: UserSummary) => {
    // Before the first load there is nothing to check against, so the withdrawal is sent; #has
    // alone would silently drop it.
    if (this.state.value && !this.#has('invites', user)) return
    const change = (stage: HostStage) => withoutPerson(stage, 'invites', user.id)
    await this.#do(
      `cancel ${user.id}`,
      signal => this.stage.cancelInvitation(this.streamId, user.id, signal),
      change,
    )
  }

  readonly acceptAsk = (user: UserSummary) => this.#answer(user, 'acceptAsk')

  readonly declineAsk = (user: UserSummary) => this.#answer(user, 'declineAsk')

  /**
   * Closing and opening share one name, unlike muting and unmuting, so they count as the same act.
   */
  readonly setClosed = (closed: boolean) =>
    this.#do(
      'closed',
      () => this.stage.setClosed(this.streamId, closed),
      stage => ({ ...stage, closed }),
    )

  /**
   * Passes no change, so the default in #do leaves the stage as it is.
   */
  readonly setMuted = (guest: UserSummary, muted: boolean) =>
    this.#do(`${muted ? 'mute' : 'unmute'} ${guest.id}`, signal =>
      this.stage.setMuted(this.streamId, guest.id, muted, signal),
    )

  readonly takeOff = (guest: UserSummary) =>
    this.#do(
      `take off ${guest.id}`,
      signal => this.stage.remove(this.streamId, guest.id, { signal }),
      stage => withoutPerson(stage, 'guests', guest.id),
    )

  hear(event: LiveEvent) {
    // Must come before the update: toldBy compares the old guests with those in the event, and
    // afterwards nobody would seem gone.
    for (const deed of toldBy(event, this.state.value)) this.heard(deed)
    this.update(stage => withStageEvent(stage, event))
  }

  /** Yes and no to the same person have one name: both answer the same question. */
  async #answer(user: UserSummary, how: 'acceptAsk' | 'declineAsk') {
    // Whoever no longer asks gets no answer, and neither does anybody before the first load.
    if (!this.#has('asks', user)) return
    const change = (stage: HostStage) => withoutPerson(stage, 'asks', user.id)
    await this.#do(`answer ${user.id}`, signal => this.stage[how](this.streamId, user.id, signal), change)
  }

  #has(people: 'asks' | 'invites', { id }: UserSummary) {
    return this.state.value?.[people].some(each => each.id === id) ?? false
  }

  /** Ignores the rest of a double tap: another button, or somebody else, may be under the finger by then. */
  #do(
    name: string,
    send: (signal: AbortSignal) => Promise<void>,
    change: (stage: HostStage) => HostStage = stage => stage,
  ) {
    // Reached only after the callers' own checks, so a press that they turn away swallows no taps.
    swallowRestOfDoubleTap()
    return this.act(name, send, change)
  }
}

/** The names of acts of the host that have arrived, by this event, or mean nothing any more. */
function toldBy(event: LiveEvent, stage: HostStage | undefined): string[] {
  switch (event.kind) {
    case 'askDropped':
      // Does not say whether it was a yes or a no, and need not: both have this name.
      return [`answer ${event.userId}`]
    case 'inviteAnswered':
      // However the invitation ended, neither inviting nor withdrawing is still open.
      return [`invite ${event.userId}`, `cancel ${event.userId}`]
    case 'guests': {
      // With Anna and Boris on stage and only Boris in the event, Anna is gone, which settles
      // taking her off, muting and unmuting her. Newcomers settle nothing.
      const gone = stage?.guests.filter(({ id }) => !event.guests.some(each => each.id === id)) ?? []
      return gone.flatMap(({ id }) => [`take off ${id}`, `mute ${id}`, `unmute ${id}`])
    }
    case 'guestMicrophones':
      // One name for each guest: if only Anna of the two is muted, this gives "mute anna" and
      // "unmute boris". An opposite act still under way is not reported.
      return (stage?.guests ?? []).map(({ id }) =>
        event.mutedGuestIds.includes(id) ? `mute ${id}` : `unmute ${id}`,
      )
    default:
      return []
  }
}

export const liveSeatsProvider = controllerFamily('liveSeats', (ref, streamId: string) => {
  const seats = new LiveSeats(streamId, ref.watch(stageRepositoryProvider))
  // What listen returns is handed to onDispose, so that listening ends with this controller.
  ref.onDispose(
    ref.watch(liveEventsProvider).listen(event => {
      // The events may concern other streams, whose guests would otherwise replace these.
      if (event.streamId === streamId) seats.hear(event)
    }),
  )
  return accountValue(ref, seats)
})

/** Whom the host may call on stage. Without a query, those whom the service proposes. */
export const stageCandidatesProvider = controllerFamily(
  'stageCandidates',
  (ref, { streamId, query }: { streamId: string; query: string }) => {
    const stage = ref.watch(stageRepositoryProvider)
    const searchMin = ref.watch(searchMinProvider)
    // An empty query skips the minimum length and is read once, without a search text or signal.
    if (query === '') return readOnce(ref, () => stage.candidates(streamId))
    return searchAsYouType(ref, query, searchMin, (text, signal) => stage.candidates(streamId, text, signal))
  },
)
