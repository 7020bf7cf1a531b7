/*
 * Puts together an `ApiClient`: a chain of request steps over `fetch`, the address from the
 * configuration and a store for kept answers. A session is optional; the public client goes
 * without one and keeps its answers in the device's store. Disposal aborts the signal that the
 * chain watches, so whoever still holds an old client can send nothing new through it.
 */
import { provider, type Ref } from '@/platform/container/container'
import { fetchProvider, fetchTransport } from '@/platform/http/fetch_transport'
import { lifecycleProvider } from '@/platform/page/lifecycle'
import { buildName } from '../config/app_build'
import { appConfigProvider } from '../config/app_config'
import { appLocaleProvider } from '../l10n/localizations'
import { KeptAnswers } from '../storage/kept_answers'
import { deviceStoreProvider, type LocalStore } from '../storage/local_store'
import { refusalBody } from './answer_body'
import { type ApiSession, apiChain } from './api_chain'
import { ApiClient } from './api_client'
import { appOutdatedProvider } from './app_outdated'
import { patience } from './patience'
import { refusalsProvider } from './refusals'
import { serviceClockProvider } from './service_clock'

/** When the client is replaced, requests that it still waits for are given up. */
export function buildApiClient(ref: Ref, store: LocalStore, session?: ApiSession): ApiClient {
  const closed = new AbortController()
  const lifecycle = ref.read(lifecycleProvider)
  ref.onDispose(() => closed.abort())
  const send = apiChain({
    network: fetchTransport(ref.watch(fetchProvider), patience),
    closed: closed.signal,
    // Read when the chain asks, not when the client is built: a change of language needs no new
    // client, and the same holds for the network state below.
    language: () => ref.read(appLocaleProvider),
    isOffline: () => !lifecycle.online,
    refused: refusal => {
      // The service no longer speaks with this version of the app.
      if (refusal.status === 426) ref.read(appOutdatedProvider.controller).markOutdated()
      // Told for a 426 as well; the code is undefined when the body is no JSON object or has none.
      ref.read(refusalsProvider).tell(refusalBody(refusal).code)
    },
    clock: ref.read(serviceClockProvider),
    session,
  })
  const { apiBase } = ref.watch(appConfigProvider)
  return new ApiClient(apiBase, send, new KeptAnswers(store, buildName))
}

/** For what needs no account. */
export const publicApiClientProvider = provider(
  'publicApiClient',
  ref => buildApiClient(ref, ref.watch(deviceStoreProvider)),
  { keepAlive: true },
)
