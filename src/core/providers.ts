import { family, provider } from '@/platform/container/container'
import { sessionLeaseProvider, sessionUserIdProvider } from './auth/session'
import { accountTokensProvider } from './auth/token_refresher'
import { buildApiClient } from './network/api_clients'
import { localStoreProvider } from './storage/account_stores'
import { deviceStoreProvider } from './storage/local_store'

/** Speaks for the member who is signed in. Each sign-in makes another one, and nothing passes from one to the next. */
export const apiClientProvider = provider(
  'apiClient',
  ref =>
    buildApiClient(ref, ref.watch(localStoreProvider), {
      lease: ref.watch(sessionLeaseProvider),
      tokens: ref.watch(accountTokensProvider(ref.watch(sessionUserIdProvider) ?? 'nobody')),
    }),
  { keepAlive: true },
)

/** Speaks for an account of this phone, whoever uses it now, until its member leaves. */
export const accountApiClientProvider = family(
  'accountApiClient',
  (ref, userId: string) =>
    buildApiClient(ref, ref.watch(deviceStoreProvider), { tokens: ref.watch(accountTokensProvider(userId)) }),
  { keepAlive: true },
)

/** The account client of the signed-in member: its requests go on when they change to another account. */
export const ownApiClientProvider = provider('ownApiClient', ref =>
  ref.watch(accountApiClientProvider(ref.watch(sessionUserIdProvider) ?? 'nobody')),
)

/** For signing in and registering: without a token, but no answer outlives a change of session. */
export const loginApiClientProvider = provider(
  'loginApiClient',
  ref => buildApiClient(ref, ref.watch(deviceStoreProvider), { lease: ref.watch(sessionLeaseProvider) }),
  { keepAlive: true },
)
