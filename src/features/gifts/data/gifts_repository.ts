/*
 * Talks to the service about gifts and hands out their files. The catalog is held in memory for a
 * while, and each new one also clears stored files that its gifts don't use. Collections and
 * featured gifts are asked for on every call.
 */
import { sessionGenerationProvider } from '@/core/auth/session'
import { reporter } from '@/core/errors/reporter'
import type { Json } from '@/core/json'
import type { ApiClient } from '@/core/network/api_client'
import { unlessMissing } from '@/core/network/api_exception'
import { path } from '@/core/network/api_path'
import { apiClientProvider } from '@/core/providers'
import { realtimeEvents } from '@/core/realtime/realtime_events'
import { deviceStoreProvider } from '@/core/storage/local_store'
import { provider } from '@/platform/container/container'
import { fetchProvider } from '@/platform/http/fetch_transport'
import { after } from '@/platform/time/timers'
import { type GiftDefinition, readFeaturedGift, readGiftDefinition, readGiftItem } from '../domain/gift'
import { GiftFiles } from './gift_files'

/**
 * In milliseconds: five minutes.
 */
const catalogLife = 300_000

const readFeatured = (json: Json) => json.list('items', readFeaturedGift)

export class GiftsRepository {
  #catalog: Promise<GiftDefinition[]> | undefined

  constructor(
    private readonly api: ApiClient,
    private readonly files: GiftFiles,
  ) {}

  /** The gifts that can be given. The answer is reused for some minutes. */
  catalog(): Promise<readonly GiftDefinition[]> {
    // The promise itself is stored, so calls made while the request is under way share it.
    if (!this.#catalog) {
      const catalog = this.api.getList(path`/gifts/catalog`, readGiftDefinition)
      this.#catalog = catalog
      // Callers hold the original promise and see its failure themselves; here a failure only
      // makes the next call ask again. The five minutes count from the answer, not from the
      // request. Trouble with clearing files is reported and doesn't spoil the catalog.
      catalog.then(gifts => {
        after(catalogLife, this.forgetCatalog)
        this.files.keepOnly(gifts).catch(error => reporter.reportError(error, 'clearing files of gifts'))
      }, this.forgetCatalog)
    }
    return this.#catalog
  }

  /**
   * An arrow function, because it is passed on as a bare callback and must keep its this.
   */
  readonly forgetCatalog = () => {
    this.#catalog = undefined
  }

  readonly assetFile: GiftFiles['get'] = asset => this.files.get(asset)

  userGifts(userId: string, cursor?: string) {
    return this.api.getPage(path`/users/${userId}/gifts`, readGiftItem, { query: { cursor } })
  }

  featured(userId: string, options: { keepAs?: string } = {}) {
    return this.api.getObject(path`/users/${userId}/gifts/featured`, readFeatured, options)
  }

  /**
   * Reads back what featured was told to keep under the same name, so both use one reader.
   */
  keptFeatured(keptAs: string) {
    return this.api.keptAnswer(keptAs, readFeatured)
  }

  setFeatured(itemId: string, isFeatured: boolean) {
    return this.api.send(isFeatured ? 'PUT' : 'DELETE', path`/gifts/collection/${itemId}/featured`)
  }

  async remove(itemId: string) {
    // A gift that is already gone counts as removed.
    await this.api.send('DELETE', path`/gifts/collection/${itemId}`).catch(unlessMissing)
  }
}

export const giftsRepositoryProvider = provider(
  'giftsRepository',
  ref => {
    // A new session gets a new repository, and so doesn't inherit the catalog held by the old one.
    ref.watch(sessionGenerationProvider)
    const files = new GiftFiles(ref.watch(deviceStoreProvider), ref.watch(fetchProvider))
    return new GiftsRepository(ref.watch(apiClientProvider), files)
  },
  { keepAlive: true },
)

/** Tells the id of a member whose collection has changed. */
export const giftEventsProvider = realtimeEvents('giftEvents', {
  'gifts:collection': json => json.text('ownerId'),
})
