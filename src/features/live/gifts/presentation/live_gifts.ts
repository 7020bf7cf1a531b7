import { reporter } from '@/core/errors/reporter'
import { ownOutboxProvider } from '@/core/outbox/own_outbox'
import { accountList } from '@/core/paging/account_list'
import { accountValue } from '@/core/values/account_value'
import { LoadedValue } from '@/core/values/loaded_value'
import { giftsRepositoryProvider } from '@/features/gifts/data/gifts_repository'
import { controllerFamily, provider, type Ref } from '@/platform/container/container'
import { liveRoomProvider } from '../../presentation/live_room'
import { streamValue } from '../../presentation/stream_value'
import { liveGiftEventsProvider, liveGiftsRepositoryProvider } from '../data/live_gifts_repository'
import { GiftClock } from '../domain/gift_clock'
import { type GiftGiver, type LiveGifts, newerGifts } from '../domain/gift_delivery'
import { liveGiftKind } from './gift_parcels'

export const giftClockProvider = provider('giftClock', () => new GiftClock(), { keepAlive: true })

/** What is given in a stream that is open. */
export const liveGiftsProvider = controllerFamily('liveGifts', (ref, streamId: string) => {
  const repository = ref.watch(liveGiftsRepositoryProvider)
  const clock = ref.watch(giftClockProvider)
  // Read only in the audience: what is given before the member is there would be neither in the answer nor heard.
  const isThere = ref.watch(liveRoomProvider(streamId), ({ value }) => value?.ended === false)
  const gifts: LoadedValue<LiveGifts> = new LoadedValue(async () =>
    newerGifts(gifts.state.value, await clock.ask(() => repository.gifts(streamId))),
  )
  const hear = (news: LiveGifts) => {
    if (news.streamId !== streamId) return
    clock.hear(news)
    gifts.learn(held => newerGifts(held, news))
  }
  ref.onDispose(ref.watch(liveGiftEventsProvider).listen(hear))
  ref.onDispose(
    ref.watch(ownOutboxProvider).delivered.listen(({ parcel, outcome }) => {
      if (parcel.kind === liveGiftKind) hear(outcome as LiveGifts)
    }),
  )
  if (!isThere) return gifts
  void prepareGift(ref)
  return streamValue(ref, streamId, gifts)
})

/** If there is only one gift to give, it is loaded ahead, so that it plays at once also the first time. */
async function prepareGift(ref: Ref) {
  const gifts = ref.read(giftsRepositoryProvider)
  try {
    const [only, ...others] = await gifts.catalog()
    if (only && others.length === 0 && ref.isCurrent) await gifts.assetFile(only.animation)
  } catch (error) {
    if (ref.isCurrent) reporter.recordMessage(`Live gift media could not be prepared: ${error}`)
  }
}

/** The three who have given most, and the member's own place. */
export const liveGiftLeadersProvider = controllerFamily('liveGiftLeaders', (ref, streamId: string) => {
  const repository = ref.watch(liveGiftsRepositoryProvider)
  const leaders = new LoadedValue(() => repository.ranking(streamId, { limit: 3 }))
  onPoints(ref, streamId, () => leaders.upkeep.mayHaveChanged())
  return accountValue(ref, leaders)
})

/** All who have given something, the most generous first. */
export const liveGiversProvider = controllerFamily('liveGivers', (ref, streamId: string) => {
  const repository = ref.watch(liveGiftsRepositoryProvider)
  const fetchPage = (cursor?: string) => repository.ranking(streamId, { cursor })
  const givers = accountList<GiftGiver>(ref, { keyOf: ({ user }) => user.id, fetchPage })
  onPoints(ref, streamId, () => givers.upkeep.mayHaveChanged())
  return givers
})

/** Calls `changed` after each gift: it may change who has given most. */
function onPoints(ref: Ref, streamId: string, changed: () => void) {
  ref.listen(liveGiftsProvider(streamId), (now, before) => {
    if (now.value?.progress?.points !== before?.value?.progress?.points) changed()
  })
}
