import { sessionUserIdProvider } from '@/core/auth/session'
import { plural, texts } from '@/core/l10n/texts'
import { path } from '@/core/network/api_path'
import { courierBy } from '@/core/outbox/courier_by'
import { outboxProvider } from '@/core/outbox/outboxes'
import { ownOutboxProvider } from '@/core/outbox/own_outbox'
import type { Parcel, ParcelKind } from '@/core/outbox/parcel'
import { nobody } from '@/core/outbox/sent_folders'
import { timeOrderedId } from '@/core/time_ordered_id'
import { giftsRepositoryProvider } from '@/features/gifts/data/gifts_repository'
import type { GiftDefinition } from '@/features/gifts/domain/gift'
import { giftCatalogProvider } from '@/features/gifts/presentation/gifts'
import { coinsSpentProvider } from '@/features/wallet/presentation/coin_balance'
import { Controller, controllerProvider, provider } from '@/platform/container/container'
import { type LiveGifts, readLiveGifts } from '../domain/gift_delivery'

export const liveGiftKind = 'liveGift'

const noAnswer = texts({
  en: "We couldn't confirm your gift. Check your balance before you send it again",
  ru: 'Не удалось узнать, дошёл ли подарок. Проверьте баланс, прежде чем дарить снова',
})

/**
 * Whether a gift that was not confirmed may be paid all the same. After an attempt without an answer, a refusal to who
 * may not watch any more proves nothing: the service doesn't look then whether that attempt has arrived.
 */
const mayBePaid = ({ failure, doubtfulSince }: Parcel) => {
  const { statusCode = 0, code } = failure ?? {}
  return (
    statusCode === 0 || (!!doubtfulSince && ([403, 404, 410].includes(statusCode) || code === 'live_banned'))
  )
}

interface SentGift {
  readonly streamId: string
  readonly giftId: string
  /** What the member has agreed to pay. */
  readonly coinPrice: number
}

export const liveGiftParcels: ParcelKind<SentGift, LiveGifts> = {
  name: liveGiftKind,
  counted: texts({
    en: (n: number) => plural(n, { one: `${n} gift`, other: `${n} gifts` }),
    ru: n => plural(n, { one: `${n} подарок`, few: `${n} подарка`, many: `${n} подарков` }),
  }),
  read: json => ({
    streamId: json.text('streamId'),
    giftId: json.text('giftId'),
    coinPrice: json.integer('coinPrice'),
  }),
  write: gift => ({ ...gift }),
  lineOf: ({ streamId }) => `gifts ${streamId}`,
  courier: courierBy((api, { id, content: { streamId, giftId: definitionId, coinPrice } }) =>
    api.send('PUT', path`/live/${streamId}/gifts/${id}/purchase`, {
      body: { definitionId, coinPrice },
      read: readLiveGifts,
    }),
  ),
  freshFor: 2 * 60_000,
  isAskedFor: true,
  end: provider('giftsSent', ref => ({
    refused(gift) {
      if (gift.failure?.code === 'gift_price_changed') {
        ref.read(giftsRepositoryProvider).forgetCatalog()
        ref.read(giftCatalogProvider.controller).upkeep.mayHaveChanged()
      }
      return mayBePaid(gift) ? { text: noAnswer } : {}
    },
  })),
}

/** By the id of its stream: the id of the gift that is on its way. Another one would be taken for the same. */
class Giving extends Controller<ReadonlyMap<string, string>> {
  constructor(private readonly send: (gift: SentGift) => Promise<boolean>) {
    super(new Map())
  }

  /** False when that failed, and the member has heard why. */
  async give(streamId: string, { id: giftId }: GiftDefinition, coinPrice: number): Promise<boolean> {
    this.state = new Map([...this.state, [streamId, giftId]])
    try {
      return await this.send({ streamId, giftId, coinPrice })
    } finally {
      this.state = new Map([...this.state].filter(([each]) => each !== streamId))
    }
  }
}

/** Gives something in a stream. */
export const givingProvider = controllerProvider(
  'giving',
  ref => {
    const userId = ref.watch(sessionUserIdProvider) ?? nobody
    return new Giving(async gift => {
      const outbox = ref.read(ownOutboxProvider)
      await outbox.restored()
      const isSame = ({ kind, content, failure }: Parcel) => {
        const { streamId, giftId } = content as SentGift
        return kind === liveGiftKind && !failure && gift.streamId === streamId && gift.giftId === giftId
      }
      // A gift that has had no answer may be paid already: who gives the same sends that again, not a second one.
      const waiting = outbox.state.find(isSame)
      const id = waiting?.id ?? timeOrderedId()
      const isGiven = new Promise<boolean>(settle => {
        const stop = ref.listen(outboxProvider(userId), parcels => {
          const sent = parcels.find(each => each.id === id)
          if (sent && !sent.failure) return
          stop()
          ref.read(coinsSpentProvider).tell()
          settle(!sent)
        })
      })
      await (waiting ? outbox.retry(id) : outbox.add(liveGiftParcels, gift, { id }))
      return isGiven
    })
  },
  { keepAlive: true },
)
