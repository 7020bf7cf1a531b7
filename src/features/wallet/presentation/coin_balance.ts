import { accountValue } from '@/core/account_value'
import { LoadedValue } from '@/core/loaded_value'
import { path } from '@/core/network/api_path'
import { apiClientProvider } from '@/core/providers'
import { controllerProvider } from '@/platform/container/container'

/** How many Tavo Coins the member has. Whoever spends some refreshes it. */
export const tavoCoinBalanceProvider = controllerProvider('tavoCoinBalance', ref => {
  const api = ref.watch(apiClientProvider)
  const read = () => api.getObject(path`/users/me/wallet`, json => json.integer('balance'))
  return accountValue(ref, new LoadedValue(read))
})
