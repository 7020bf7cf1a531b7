/*
 * Looks up cities through the public API client: by search text in pages, by id, or by a
 * suggestion from the service. Each answer is turned into a `City` by `readCity`.
 */
import type { ApiClient } from '@/core/network/api_client'
import { publicApiClientProvider } from '@/core/network/api_clients'
import { path } from '@/core/network/api_path'
import type { Page } from '@/core/network/page'
import { provider } from '@/platform/container/container'
import { type City, readCity } from '../domain/city'

/** The service's cities, in the language of the app. */
export class CitiesRepository {
  constructor(private readonly api: ApiClient) {}

  /**
   * `signal` is left out altogether when not given, rather than passed as undefined.
   */
  search(q: string, cursor?: string, signal?: AbortSignal): Promise<Page<City>> {
    return this.api.getPage(path`/cities`, readCity, { query: { q, cursor }, ...(signal && { signal }) })
  }

  /** The city in which the phone seems to be. */
  suggestion(): Promise<City | undefined> {
    // Here the city sits inside a `city` field that may be missing, which gives undefined; `byId`
    // reads it from the answer itself.
    return this.api.getObject(path`/cities/suggestion`, json => json.optional.object('city', readCity))
  }

  byId(id: number): Promise<City> {
    return this.api.getObject(path`/cities/${id}`, readCity)
  }
}

export const citiesRepositoryProvider = provider(
  'citiesRepository',
  ref => new CitiesRepository(ref.watch(publicApiClientProvider)),
)
