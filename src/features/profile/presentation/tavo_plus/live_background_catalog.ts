import type { Events } from '@/core/events'
import type { Json } from '@/core/json'
import type { ApiClient } from '@/core/network/api_client'
import { apiName } from '@/core/network/api_enum'
import { path } from '@/core/network/api_path'
import { apiClientProvider } from '@/core/providers'
import { accountValue } from '@/core/values/account_value'
import { LoadedValue } from '@/core/values/loaded_value'
import { type LiveBackground, liveBackgrounds } from '@/features/people/domain/profile_background'
import { coinsSpentProvider } from '@/features/wallet/presentation/coin_balance'
import { controllerProvider } from '@/platform/container/container'

export interface LiveBackgroundOffer {
  readonly background: LiveBackground
  readonly coinPrice: number
  readonly owned: boolean
}

/** The moving backgrounds that are sold, and the coins that the member has for them. */
export interface LiveBackgroundCatalog {
  readonly balance: number
  readonly backgrounds: readonly LiveBackgroundOffer[]
}

const readOffer = (json: Json): LiveBackgroundOffer => ({
  background: json.enum('background', liveBackgrounds),
  coinPrice: json.integer('coinPrice'),
  owned: json.boolean('owned'),
})

const readCatalog = (json: Json): LiveBackgroundCatalog => ({
  balance: json.integer('balance'),
  backgrounds: json.list('backgrounds', readOffer),
})

const bought =
  (background: LiveBackground) =>
  (catalog: LiveBackgroundCatalog): LiveBackgroundCatalog => {
    const offer = catalog.backgrounds.find(each => each.background === background && !each.owned)
    if (!offer) return catalog
    return {
      balance: catalog.balance - offer.coinPrice,
      backgrounds: catalog.backgrounds.map(each => (each === offer ? { ...offer, owned: true } : each)),
    }
  }

class LiveBackgroundCatalogController extends LoadedValue<LiveBackgroundCatalog> {
  constructor(
    private readonly api: ApiClient,
    private readonly spent: Events<void>,
  ) {
    super(() => api.getObject(path`/users/me/live-backgrounds`, readCatalog))
  }

  /** Buys a background. One that the member owns already costs nothing a second time. */
  async buy(background: LiveBackground): Promise<void> {
    try {
      await this.api.send('PUT', path`/users/me/live-backgrounds/${apiName(background)}`)
      // Only this is certain: of two purchases, the older answer may come last.
      this.update(bought(background))
    } finally {
      // Also after a failure: if only the answer was lost, the background is bought and paid for.
      this.spent.tell()
    }
  }
}

export const liveBackgroundCatalogProvider = controllerProvider('liveBackgroundCatalog', ref => {
  const catalog = new LiveBackgroundCatalogController(
    ref.watch(apiClientProvider),
    ref.watch(coinsSpentProvider),
  )
  return accountValue(ref, catalog, coinsSpentProvider)
})
