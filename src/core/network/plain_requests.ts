import { type Fetch, fetchTransport } from '@/platform/http/fetch_transport'
import { chain } from '@/platform/http/http'
import { reporter } from '../errors/reporter'
import type { JsonObject } from '../json'
import { type ApiPath, isComplete } from './api_path'
import { introduce } from './steps/introduce'
import { repeat } from './steps/repeat'

const patience = 20_000

/** In nobody's name. What becomes of it nobody hears. */
export type PostPlainly = (path: ApiPath, body: JsonObject) => Promise<void>

/**
 * For the service worker, which every start of the app waits for: an `ApiClient` would bring all words of all errors
 * along.
 */
export function plainRequests(apiBase: string, fetch: Fetch, language: () => string): PostPlainly {
  const isOffline = () => false
  const send = chain([introduce(language), repeat(isOffline)], fetchTransport(fetch, patience))
  return async (path, body) => {
    if (!isComplete(path)) throw new Error('Incomplete path')
    const request = {
      method: 'POST',
      url: `${apiBase}/v1${path}`,
      headers: { 'content-type': 'application/json' },
      body: JSON.stringify(body),
    }
    await send(request).catch(failure => reporter.recordMessage(`a request never arrived: ${failure}`))
  }
}
