import { provider } from '@/platform/container/container'
import { ownErrandsProvider, sessionLeaseProvider } from './auth/session'
import { ownTokensProvider, tokenRefresherProvider } from './auth/token_refresher'
import { buildApiClient } from './network/api_clients'
import { localStoreProvider } from './storage/account_stores'
import { deviceStoreProvider } from './storage/local_store'

/** Speaks for the member. Another sign-in makes another one, and nothing passes from one to the next. */
export const apiClientProvider = provider(
  'apiClient',
  ref =>
    buildApiClient(ref, ref.watch(localStoreProvider), {
      lease: ref.watch(sessionLeaseProvider),
      tokens: ref.watch(tokenRefresherProvider),
    }),
  { keepAlive: true },
)

/** For the member's errands: it still speaks for them when they have changed to another account. */
export const ownApiClientProvider = provider('ownApiClient', ref =>
  buildApiClient(ref, ref.watch(localStoreProvider), {
    givenUp: ref.watch(ownErrandsProvider).givenUp,
    tokens: ref.watch(ownTokensProvider),
  }),
)

/** For signing in and registering: without a token, but no answer outlives a change of session. */
export const loginApiClientProvider = provider(
  'loginApiClient',
  ref => buildApiClient(ref, ref.watch(deviceStoreProvider), { lease: ref.watch(sessionLeaseProvider) }),
  { keepAlive: true },
)
