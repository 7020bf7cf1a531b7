/*
 * Keeps the stage of one stream for its host, and sends what the host does there to the service.
 * Each action passes through a guard that drops a repeat while the same one is under way. Those
 * that change the lists do so only after the service has agreed, so a failure leaves them as they
 * were and reaches the caller. Live events of the stream are worked into the same value by the
 * provider.
 */
import { accountValue } from '@/core/account_value'
import { LoadedValue } from '@/core/loaded_value'
import { searchAsYouType } from '@/core/network/search_as_you_type'
import { apiClientProvider } from '@/core/providers'
import { searchMinProvider } from '@/features/people/domain/people_limits'
import type { UserSummary } from '@/features/people/domain/user_summary'
import { asyncFamily, controllerFamily, provider } from '@/platform/container/container'
import { swallowRestOfDoubleTap } from '@/platform/double_tap'
import { liveEventsProvider } from '../../data/live_events'
import { StageRepository } from '../../data/stage_repository'
import { type HostStage, withoutPerson, withPerson, withStageEvent } from '../../domain/host_stage'

const stageRepositoryProvider = provider(
  'stageRepository',
  ref => new StageRepository(ref.watch(apiClientProvider)),
)

/** The stage as its host sees and fills it. */
export class LiveSeats extends LoadedValue<HostStage> {
  /**
   * Names of the actions under way. They hold the person's id, so inviting two people at once
   * gives two requests.
   */
  readonly #asked = new Set<string>()

  constructor(
    private readonly streamId: string,
    private readonly stage: StageRepository,
  ) {
    super(() => stage.ofHost(streamId))
  }

  readonly invite = (user: UserSummary) =>
    this.#once(`invite ${user.id}`, async () => {
      if (this.#has('invites', user)) return
      await this.stage.invite(this.streamId, user.id)
      this.update(stage => withPerson(stage, 'invites', user))
    })

  readonly cancelInvitation = (user: UserSummary) =>
    this.#once(`cancel ${user.id}`, async () => {
      // Unlike an answer to an ask, this is sent even when no stage is loaded; only a loaded list
      // without the person stops it.
      if (this.state.value && !this.#has('invites', user)) return
      await this.stage.cancelInvitation(this.streamId, user.id)
      this.update(stage => withoutPerson(stage, 'invites', user.id))
    })

  readonly acceptAsk = (user: UserSummary) => this.#answer(user, 'acceptAsk')

  readonly declineAsk = (user: UserSummary) => this.#answer(user, 'declineAsk')

  readonly setClosed = (closed: boolean) =>
    this.#once('closed', async () => {
      await this.stage.setClosed(this.streamId, closed)
      this.update(stage => ({ ...stage, closed }))
    })

  readonly setMuted = (guest: UserSummary, muted: boolean) =>
    this.#once(`mute ${guest.id}`, () => this.stage.setMuted(this.streamId, guest.id, muted))

  readonly takeOff = (guest: UserSummary) =>
    this.#once(`take off ${guest.id}`, async () => {
      await this.stage.remove(this.streamId, guest.id)
      this.update(stage => withoutPerson(stage, 'guests', guest.id))
    })

  /** Yes and no to the same person are one question. */
  #answer(user: UserSummary, how: 'acceptAsk' | 'declineAsk') {
    return this.#once(`answer ${user.id}`, async () => {
      if (!this.#has('asks', user)) return
      await this.stage[how](this.streamId, user.id)
      // Takes the person out of the asks only; accepting doesn't put them among the guests here.
      this.update(stage => withoutPerson(stage, 'asks', user.id))
    })
  }

  #has(people: 'asks' | 'invites', { id }: UserSummary) {
    // Also false while nothing is loaded, which lets an invitation through but holds back an
    // answer to an ask.
    return this.state.value?.[people].some(each => each.id === id) ?? false
  }

  /** A second tap is the same wish, also when another button, or somebody else, has come under the finger. */
  async #once(name: string, work: () => Promise<void>) {
    swallowRestOfDoubleTap()
    // The repeated call settles at once, without waiting for the first or hearing of its failure.
    if (this.#asked.has(name)) return
    // Has to come before the first await, or a second call in the same moment would slip past the
    // check.
    this.#asked.add(name)
    try {
      await work()
    } finally {
      // Runs after a failure too, so that the host can try again.
      this.#asked.delete(name)
    }
  }
}

export const liveSeatsProvider = controllerFamily('liveSeats', (ref, streamId: string) => {
  const seats = new LiveSeats(streamId, ref.watch(stageRepositoryProvider))
  ref.onDispose(
    ref.watch(liveEventsProvider).listen(event => {
      if (event.streamId === streamId) seats.update(stage => withStageEvent(stage, event))
    }),
  )
  return accountValue(ref, seats)
})

/** Whom the host may call on stage. Without a query, those whom the service proposes. */
export const stageCandidatesProvider = asyncFamily(
  'stageCandidates',
  async (ref, { streamId, query }: { streamId: string; query: string }) => {
    const stage = ref.watch(stageRepositoryProvider)
    const searchMin = ref.watch(searchMinProvider)
    // An empty query goes straight to the service, past the minimum length and the search helper.
    if (query === '') return stage.candidates(streamId)
    return searchAsYouType(ref, query, searchMin, (text, signal) => stage.candidates(streamId, text, signal))
  },
)
