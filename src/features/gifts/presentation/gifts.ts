import { sessionUserIdProvider } from '@/core/auth/session'
import { accountList } from '@/core/paging/account_list'
import { accountValue } from '@/core/values/account_value'
import { LoadedValue } from '@/core/values/loaded_value'
import type { Upkept } from '@/core/values/upkeep'
import { controllerFamily, controllerProvider, type Ref } from '@/platform/container/container'
import { giftEventsProvider, giftsRepositoryProvider } from '../data/gifts_repository'
import type { FeaturedGift, GiftDefinition, GiftItem } from '../domain/gift'

/** The gifts that can be given. */
export const giftCatalogProvider = controllerProvider('giftCatalog', ref => {
  const gifts = ref.watch(giftsRepositoryProvider)
  return accountValue(ref, new LoadedValue<readonly GiftDefinition[]>(() => gifts.catalog()))
})

/** What a member has been given, the latest first. */
export const giftCollectionProvider = controllerFamily('giftCollection', (ref, ownerId: string) => {
  const gifts = ref.watch(giftsRepositoryProvider)
  const fetchPage = (cursor?: string) => gifts.userGifts(ownerId, cursor)
  return following(ref, ownerId, accountList<GiftItem>(ref, { keyOf: ({ id }) => id, fetchPage }))
})

/** The member's own gifts are kept on the phone: the words beside them would jump if they came later. */
const keepAs = 'featured-gifts'

/** The gifts that show on a member's profile. */
export const giftFeaturedProvider = controllerFamily('giftFeatured', (ref, ownerId: string) => {
  const gifts = ref.watch(giftsRepositoryProvider)
  const isOwn = ref.watch(sessionUserIdProvider) === ownerId
  const featured = new LoadedValue<readonly FeaturedGift[]>(() =>
    gifts.featured(ownerId, isOwn ? { keepAs } : {}),
  )
  if (isOwn) void featured.showKept(() => gifts.keptFeatured(keepAs))
  return following(ref, ownerId, accountValue(ref, featured))
})

function following<T extends Upkept>(ref: Ref, ownerId: string, gifts: T): T {
  ref.onDispose(
    ref.watch(giftEventsProvider).listen(changed => changed === ownerId && gifts.upkeep.mayHaveChanged()),
  )
  return gifts
}
