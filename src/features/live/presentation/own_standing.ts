import { sessionUserIdProvider } from '@/core/auth/session'
import { reporter } from '@/core/errors/reporter'
import { Events } from '@/core/events'
import { ApiException } from '@/core/network/api_exception'
import { ownApiClientProvider } from '@/core/providers'
import { Answers } from '@/core/values/answers'
import { Controller, controllerFamily } from '@/platform/container/container'
import { liveEventsProvider } from '../data/live_events'
import { LiveRepository } from '../data/live_repository'
import { GuestTrouble } from '../domain/guest_trouble'
import type { LiveEvent } from '../domain/live_event'
import type { GuestStanding } from '../domain/stream_details'

/** `coming`: they have accepted an invitation, and nobody has said yet that they are on air. */
export type Standing = GuestStanding | 'coming'

type Service = Pick<LiveRepository, 'ask' | 'withdrawAsk' | 'answerInvitation' | 'leaveStage'>

const saysNo = (error: unknown) => error instanceof ApiException && error.statusCode === 403

/**
 * How the member stands towards the stage by this phone. Only this class decides it: by events, by answers to what the
 * member does, and by the stream whenever it is read. They come in any order, and what has happened last is true.
 *
 * Only who has said yes here comes on air here, whatever another phone of theirs does. And a "no" counts from the tap on:
 * whatever the service still makes of the "yes" before it leads nowhere, and is taken back.
 */
export class OwnStanding extends Controller<Standing> {
  /** The stream is to be read again. */
  readonly doubts = new Events<void>()
  readonly #answers = new Answers<Standing>(
    () => this.isCurrent,
    () => this.doubts.tell(),
  )
  /** Settles when the service has heard that the member left: before that, they can't ask anew. */
  #farewell: Promise<unknown> = Promise.resolve()

  constructor(
    private readonly streamId: string,
    private readonly memberId: string,
    private readonly service: Service,
  ) {
    super('none')
  }

  readonly ask = async () => {
    try {
      await this.#sayYes('asked', signal => this.service.ask(this.streamId, signal))
    } catch (error) {
      throw saysNo(error) ? new GuestTrouble('notAsked', error) : error
    }
  }

  readonly accept = async () => {
    try {
      const answer = (signal: AbortSignal) => this.service.answerInvitation(this.streamId, true, signal)
      if (await this.#sayYes('coming', answer)) this.#become('onAir')
    } catch (error) {
      if (!saysNo(error)) throw error
      this.#become('none')
      throw new GuestTrouble('notInvited', error)
    }
  }

  /** Refuses an invitation. If that fails, the invitation comes back when the stream is read. */
  readonly decline = async () => {
    this.#become('none')
    const answer = (signal: AbortSignal) => this.service.answerInvitation(this.streamId, false, signal)
    const said = this.#answers.act('decline', answer, () => 'none')
    this.#farewell = said.catch(() => {})
    await said.catch(error => {
      // The service says no when the invitation was over already.
      if (!saysNo(error)) throw error
    })
  }

  /** The member leaves the stage, or doesn't want to come there any more. */
  readonly leave = ({ closing = false } = {}) => {
    const { state } = this
    if (state === 'none' || state === 'invited') return
    const mayComeLate = this.#answers.isDoing('yes')
    this.#learn('none')
    this.#takeBack(state, closing)
    if (mayComeLate) this.#lookAfterwards()
  }

  /** The stream is over for them, or another phone has the seat: there is nothing to give back. */
  readonly forget = () => this.#learn('none')

  hear(event: LiveEvent) {
    const { state } = this
    switch (event.kind) {
      case 'invited':
        // An invitation takes the place of whatever was there before, so no answer to a goodbye is awaited any more.
        for (const no of ['withdraw', 'go', 'decline']) this.#answers.heard(no)
        if (state !== 'coming') this.#learn('invited')
        break
      case 'inviteDropped':
        if (state !== 'invited') break
        this.#learn('none')
        // An ask that met the invitation on its way may stand there now.
        this.doubts.tell()
        break
      case 'declined':
        if (state === 'asked' && !this.#isGoing) this.#learn('none')
        break
      case 'guests':
        this.#isThere(event.guests.some(({ id }) => id === this.memberId))
        break
      case 'onAir':
      case 'offAir':
        this.#isThere(event.kind === 'onAir')
    }
  }

  /** Takes in what an answer of the service says of the member. */
  async read(details: Promise<{ readonly guestStanding: GuestStanding }>) {
    // Whoever asked for the details hears of a failure themself.
    const read = await this.#answers.ask(() => details).catch(() => undefined)
    const standing = read?.withNews(read.answer.guestStanding) ?? this.state
    if (standing === this.state) return
    const isWanted = this.state !== 'none' && this.state !== 'invited'
    if (isWanted || standing === 'none' || standing === 'invited') return this.#learn(standing)
    // The member's "no" has never arrived, or arrived before the "yes" that it takes back.
    this.#learn('none')
    this.#takeBack(standing)
  }

  // ---- inside ----

  /** False when something else has happened since, and the answer to this counts no more. */
  async #sayYes(standing: 'asked' | 'coming', send: (signal: AbortSignal) => Promise<void>) {
    const before = this.state
    this.#become(standing)
    try {
      const afterFarewell = async (signal: AbortSignal) => {
        await this.#farewell
        if (!signal.aborted) await send(signal)
      }
      return (await this.#answers.act('yes', afterFarewell, () => standing)) !== undefined
    } catch (error) {
      this.#become(before)
      throw error
    }
  }

  #takeBack(standing: Standing, closing = false) {
    // The goodbye that is under way takes back all that was said.
    if (this.#isGoing) return
    const { service, streamId, memberId } = this
    const withdraw = (signal: AbortSignal) => service.withdrawAsk(streamId, { closing, signal })
    const go = (signal: AbortSignal) => service.leaveStage(streamId, memberId, { closing, signal })
    const said =
      standing === 'asked'
        ? this.#answers.act('withdraw', withdraw, () => 'none')
        : this.#answers.act('go', go, () => 'none')
    this.#farewell = said.catch(error =>
      reporter.recordMessage(`live ${streamId}: seat not given back: ${error}`),
    )
  }

  get #isGoing() {
    return this.#answers.isDoing('withdraw') || this.#answers.isDoing('go')
  }

  /** Has the stream read again after the goodbye: the service may still have the member on stage. */
  #lookAfterwards() {
    void this.#farewell.then(() => this.doubts.tell())
  }

  #isThere(isThere: boolean) {
    const { state } = this
    if (this.#isGoing) {
      // The host let them in before the goodbye arrived, or this is still about the seat that they have left.
      if (isThere) this.#lookAfterwards()
      else this.#answers.heard('go')
    } else if (!isThere) {
      if (state === 'onAir') this.#learn('none')
    } else if (state === 'asked' || state === 'coming') {
      // Another phone of the member may have asked in the same moment, and have the seat.
      if (this.#answers.isDoing('yes')) this.doubts.tell()
      this.#learn('onAir')
    } else if (state !== 'onAir') {
      // The member is on air by another phone, or by a "yes" that arrived after its "no".
      this.#learn('none')
      this.doubts.tell()
    }
  }

  /** For what is newer than the last "yes": an answer to that, which may still come, changes nothing. */
  #learn(standing: Standing) {
    this.#answers.heard('yes')
    this.#become(standing)
  }

  #become(standing: Standing) {
    this.#answers.changed(() => standing)
    this.state = standing
  }
}

export const ownStandingProvider = controllerFamily('ownStanding', (ref, streamId: string) => {
  const memberId = ref.watch(sessionUserIdProvider) ?? ''
  // This client works after the session, too: a goodbye may come that late.
  const service = new LiveRepository(ref.watch(ownApiClientProvider))
  const standing = new OwnStanding(streamId, memberId, service)
  ref.onDispose(
    ref.watch(liveEventsProvider).listen(event => {
      if (event.streamId === streamId) standing.hear(event)
    }),
  )
  return standing
})
