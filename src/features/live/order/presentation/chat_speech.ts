import { sessionUserIdProvider } from '@/core/auth/session'
import { accountValue } from '@/core/values/account_value'
import { LoadedValue } from '@/core/values/loaded_value'
import { controllerFamily, family } from '@/platform/container/container'
import { Turns } from '@/platform/time/turns'
import { liveRoomProvider } from '../../presentation/live_room'
import { ownStandingProvider } from '../../presentation/own_standing'
import { type OrderRepository, orderRepositoryProvider } from '../data/order_repository'
import type { ChatSpeech } from '../domain/speech_choice'

/** Whether the member may have the chat read out. It is for those on stage, who can't look at it all the time. */
export const mayHearChatProvider = family('mayHearChat', (ref, streamId: string) => {
  const memberId = ref.watch(sessionUserIdProvider)
  const isOnStage = ref.watch(ownStandingProvider(streamId)) === 'onAir'
  return ref.watch(
    liveRoomProvider(streamId),
    ({ value }) => value?.ended === false && (isOnStage || value.stream.host.id === memberId),
  )
})

type Service = Pick<OrderRepository, 'speech' | 'setAllVoiced' | 'setVoiced'>

/** Whose lines are read out. Who is switched off is silent at once; who is switched on waits for the service. */
export class ChatSpeechSetting extends LoadedValue<ChatSpeech> {
  readonly #turns = new Turns()
  /** The latest wish for each member, and for 'all'. */
  readonly #wishes = new Map<string, object>()
  /** What was switched off, and the service doesn't know yet. It is sent again whenever the setting is read. */
  readonly #unsent = new Map<string, () => Promise<void>>()

  constructor(
    private readonly streamId: string,
    private readonly service: Service,
  ) {
    super(async () => {
      const speech = await service.speech(streamId)
      for (const send of this.#unsent.values()) void send().catch(error => this.reportFailure(error))
      return speech
    })
  }

  readonly setAll = (all: boolean) =>
    this.#change(
      'all',
      all,
      speech => ({ ...speech, all }),
      () => this.service.setAllVoiced(this.streamId, all),
    )

  readonly setVoiced = (memberId: string, on: boolean) =>
    this.#change(
      memberId,
      on,
      ({ all, userIds }) => {
        const others = userIds.filter(each => each !== memberId)
        return { all, userIds: on ? [...others, memberId] : others }
      },
      () => this.service.setVoiced(this.streamId, memberId, on),
    )

  async #change(
    about: string,
    on: boolean,
    change: (speech: ChatSpeech) => ChatSpeech,
    send: () => Promise<void>,
  ) {
    const wish = {}
    this.#wishes.set(about, wish)
    const counts = () => this.isCurrent && this.#wishes.get(about) === wish
    const work = async () => {
      if (!counts()) return
      await send()
      if (this.#unsent.get(about) === again) this.#unsent.delete(about)
      if (on && counts()) this.update(change)
    }
    const again = () => {
      this.update(change)
      return this.#turns.take(about, work)
    }
    if (on) {
      this.#unsent.delete(about)
      return this.#turns.take(about, work)
    }
    this.#unsent.set(about, again)
    return again()
  }
}

/** Whose lines are read out. The service is asked only while the member may hear them. */
export const chatSpeechProvider = controllerFamily('chatSpeech', (ref, streamId: string) => {
  const setting = new ChatSpeechSetting(streamId, ref.watch(orderRepositoryProvider))
  return ref.watch(mayHearChatProvider(streamId)) ? accountValue(ref, setting) : setting
})
