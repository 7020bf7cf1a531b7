import { sessionEvents } from '@/core/auth/session_events'
import { path } from '@/core/network/api_path'
import { apiClientProvider } from '@/core/providers'
import { accountValue } from '@/core/values/account_value'
import { LoadedValue } from '@/core/values/loaded_value'
import { controllerProvider } from '@/platform/container/container'

/** To be told whenever coins were spent, or may have been. */
export const coinsSpentProvider = sessionEvents<void>('coinsSpent')

/** How many Tavo Coins the member has. */
export const tavoCoinBalanceProvider = controllerProvider('tavoCoinBalance', ref => {
  const api = ref.watch(apiClientProvider)
  const read = () => api.getObject(path`/users/me/wallet`, json => json.integer('balance'))
  return accountValue(ref, new LoadedValue(read), coinsSpentProvider)
})
