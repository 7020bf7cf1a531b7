import type { Provider, Ref } from '@/platform/container/container'
import { sessionUserIdProvider } from '../auth/session'
import type { Happening } from '../events'
import type { Reader } from '../json'
import type { ApiPath } from '../network/api_path'
import { readPage } from '../network/page'
import { apiClientProvider } from '../providers'
import { keepTrue } from '../values/upkeep'
import { PagedController, type PagedSource } from './paged_controller'

/**
 * The list of the signed-in account. It starts over with each sign-in, and asks nothing while there is none. It stays
 * true by itself; `events` are further reasons to look again.
 */
export function accountList<T>(ref: Ref, source: PagedSource<T>, ...events: Provider<Happening>[]) {
  const isSignedIn = ref.watch(sessionUserIdProvider) !== undefined
  const nothing: PagedSource<T> = { keyOf: source.keyOf, fetchPage: async () => ({ items: [] }) }
  const list = new PagedController(isSignedIn ? source : nothing)
  if (isSignedIn) keepTrue(ref, list, ...events)
  return list
}

/** What the service lists under a path. The first page is kept on the phone. */
export function keptResource<T>(ref: Ref, path: ApiPath, read: Reader<T>, keepAs: string) {
  const api = ref.watch(apiClientProvider)
  return {
    fetchPage: (cursor?: string) =>
      api.getPage(path, read, cursor === undefined ? { keepAs } : { query: { cursor } }),
    keptFirstPage: () => api.keptAnswer(keepAs, readPage(read)),
  }
}
