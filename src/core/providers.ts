import { provider } from '@/platform/container/container'
import { sessionLeaseProvider } from './auth/session'
import { tokenRefresherProvider } from './auth/token_refresher'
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

/** For signing in and registering: without a token, but no answer outlives a change of session. */
export const loginApiClientProvider = provider(
  'loginApiClient',
  ref => buildApiClient(ref, ref.watch(deviceStoreProvider), { lease: ref.watch(sessionLeaseProvider) }),
  { keepAlive: true },
)
