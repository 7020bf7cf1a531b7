/*
 * Sends paid gifts through the outbox and tells the caller whether they arrived.
 * `giveGiftProvider` adds a parcel, or retries one that still waits, and then watches the member's
 * outbox until that parcel is gone or has failed. `liveGiftParcels` describes how such a parcel is
 * stored, sent and refused. The parcel's id is part of the address of the purchase, so a retry
 * speaks of the same purchase and not of a second one.
 */
import { sessionUserIdProvider } from '@/core/auth/session'
import { plural, texts } from '@/core/l10n/texts'
import type { ApiException } from '@/core/network/api_exception'
import { path } from '@/core/network/api_path'
import { courierBy } from '@/core/outbox/courier_by'
import { outboxProvider } from '@/core/outbox/outboxes'
import { ownOutboxProvider } from '@/core/outbox/own_outbox'
import type { Parcel, ParcelKind } from '@/core/outbox/parcel'
import { timeOrderedId } from '@/core/time_ordered_id'
import { giftsRepositoryProvider } from '@/features/gifts/data/gifts_repository'
import type { GiftDefinition } from '@/features/gifts/domain/gift'
import { coinsSpentProvider } from '@/features/wallet/presentation/coin_balance'
import { provider } from '@/platform/container/container'
import { type LiveGifts, readLiveGifts } from '../../domain/live_gifts'

export const liveGiftKind = 'liveGift'

const noAnswer = texts({
  en: 'No answer came about your gift. Look at your balance before you send it again',
  ru: 'Ответ о подарке не пришёл. Проверьте баланс, прежде чем дарить снова',
})

/** Whoever may not watch any more is refused before anybody looks whether an earlier attempt has arrived. */
const mayBePaid = ({ statusCode, code }: Partial<ApiException>) =>
  statusCode === undefined || [403, 404, 410].includes(statusCode) || code === 'live_banned'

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
    // Russian needs three forms: 1 подарок, 2 подарка, 5 подарков.
    ru: n => plural(n, { one: `${n} подарок`, few: `${n} подарка`, many: `${n} подарков` }),
  }),
  // Takes back what `write` has put out, so the keys of both must stay the same.
  read: json => ({
    streamId: json.text('streamId'),
    giftId: json.text('giftId'),
    coinPrice: json.integer('coinPrice'),
  }),
  write: gift => ({ ...gift }),
  // Gifts in one stream share a line, those in different streams do not.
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
    refused({ failure }) {
      // It remembers what can be given, and for how much.
      if (failure?.code === 'gift_price_changed') ref.invalidate(giftsRepositoryProvider)
      // A refusal that leaves the payment open gets the advice to look at the balance. A missing
      // failure becomes an empty object, has no status code and so counts as open, too. A 409 for
      // a changed price is a clear no and adds no text.
      return mayBePaid(failure ?? {}) ? { text: noAnswer } : {}
    },
  })),
}

/** Gives it in a stream. False when that failed, and the member has heard why. */
export const giveGiftProvider = provider(
  'giveGift',
  ref =>
    async (streamId: string, { id: giftId }: GiftDefinition, coinPrice: number): Promise<boolean> => {
      // Needs a signed-in member: the id is taken as present.
      const sent = outboxProvider(ref.read(sessionUserIdProvider)!)
      const outbox = ref.read(ownOutboxProvider)
      // A gift left over from earlier may still have to be read back. Searching before that would
      // miss it and pay under a new id.
      await outbox.restored()
      // Failed parcels do not match, so giving again after a failure starts a new purchase.
      const isSame = ({ kind, content, failure }: Parcel) => {
        const gift = content as SentGift
        return kind === liveGiftKind && !failure && gift.streamId === streamId && gift.giftId === giftId
      }
      // Whoever sends again what has had no answer may have paid already.
      const waiting = outbox.state.find(isSame)
      const id = waiting?.id ?? timeOrderedId()
      // Listening begins before the parcel is added or retried, so that a quick end is not missed.
      // A parcel that is present without failure is still on its way; one with a failure gives
      // false, one that is gone gives true.
      const isGiven = new Promise<boolean>(settle => {
        const stop = ref.listen(sent, parcels => {
          const gift = parcels.find(each => each.id === id)
          if (gift && !gift.failure) return
          stop()
          // Told after a failure as well, since an unanswered gift may have been paid for.
          ref.read(coinsSpentProvider).tell()
          settle(!gift)
        })
      })
      const gift = { streamId, giftId, coinPrice }
      // A waiting parcel is retried with its stored content; `gift` is used for a new one.
      await (waiting ? outbox.retry(id) : outbox.add(liveGiftParcels, gift, { id }))
      return isGiven
    },
  { keepAlive: true },
)
