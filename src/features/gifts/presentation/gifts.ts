import { accountValue } from '@/core/account_value'
import { LoadedValue } from '@/core/loaded_value'
import { accountList } from '@/core/paging/account_list'
import type { Upkept } from '@/core/upkeep'
import { asyncProvider, controllerFamily, type Ref } from '@/platform/container/container'
import { giftEventsProvider, giftsRepositoryProvider } from '../data/gifts_repository'
import type { FeaturedGift, GiftItem } from '../domain/gift'

/** What can be given. */
export const giftCatalogProvider = asyncProvider('giftCatalog', ref =>
  ref.watch(giftsRepositoryProvider).catalog(),
)

/** What a member has been given, the latest first. */
export const giftCollectionProvider = controllerFamily('giftCollection', (ref, ownerId: string) => {
  const gifts = ref.watch(giftsRepositoryProvider)
  const fetchPage = (cursor?: string) => gifts.userGifts(ownerId, cursor)
  return following(ref, ownerId, accountList<GiftItem>(ref, { keyOf: ({ id }) => id, fetchPage }))
})

/** What of it shows on the member's profile. */
export const giftFeaturedProvider = controllerFamily('giftFeatured', (ref, ownerId: string) => {
  const gifts = ref.watch(giftsRepositoryProvider)
  const featured = new LoadedValue<readonly FeaturedGift[]>(() => gifts.featured(ownerId))
  return following(ref, ownerId, accountValue(ref, featured))
})

function following<T extends Upkept>(ref: Ref, ownerId: string, gifts: T): T {
  ref.onDispose(
    ref.watch(giftEventsProvider).listen(changed => changed === ownerId && gifts.upkeep.mayHaveChanged()),
  )
  return gifts
}
