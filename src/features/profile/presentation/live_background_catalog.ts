/*
 * Keeps the live backgrounds on sale together with the member's coin balance, and buys one of
 * them. Loading and buying read the same shape of answer, so a purchase replaces the whole catalog
 * and balance, prices and ownership stay in step. The coin balance that is kept elsewhere is
 * invalidated through a callback, which leaves the controller without a tie to the container.
 */
import { accountValue } from '@/core/account_value'
import type { Json } from '@/core/json'
import { LoadedValue } from '@/core/loaded_value'
import type { ApiClient } from '@/core/network/api_client'
import { apiName } from '@/core/network/api_enum'
import { path } from '@/core/network/api_path'
import { apiClientProvider } from '@/core/providers'
import { type LiveBackground, liveBackgrounds } from '@/features/people/domain/profile_background'
import { tavoCoinBalanceProvider } from '@/features/wallet/presentation/coin_balance'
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

class LiveBackgroundCatalogController extends LoadedValue<LiveBackgroundCatalog> {
  constructor(
    private readonly api: ApiClient,
    private readonly spent: () => void,
  ) {
    super(() => api.getObject(path`/users/me/live-backgrounds`, readCatalog))
  }

  /** What the member owns already costs nothing a second time. */
  async buy(background: LiveBackground): Promise<void> {
    const place = path`/users/me/live-backgrounds/${apiName(background)}`
    try {
      // PUT names the background in its path and sends no body. The answer is the catalog as it
      // stands after the purchase.
      const catalog = await this.api.send('PUT', place, { read: readCatalog })
      this.update(() => catalog)
    } catch (error) {
      // When only the answer was lost, it is the member's, and paid for.
      void this.refreshQuietly()
      // Thrown on so that the caller learns of the failure. The refresh above is not awaited and
      // does not hold this back.
      throw error
    } finally {
      // Runs after a failure as well, since coins may have been spent although no answer came.
      this.spent()
    }
  }
}

export const liveBackgroundCatalogProvider = controllerProvider('liveBackgroundCatalog', ref =>
  accountValue(
    ref,
    new LiveBackgroundCatalogController(ref.watch(apiClientProvider), () =>
      ref.invalidate(tavoCoinBalanceProvider),
    ),
  ),
)
