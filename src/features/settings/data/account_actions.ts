import type { ApiClient } from '@/core/network/api_client'
import { path } from '@/core/network/api_path'
import { apiClientProvider } from '@/core/providers'
import { type AuthActions, authActionsProvider } from '@/features/auth/data/auth_actions'
import { provider } from '@/platform/container/container'

/** What a member can do with the whole account. */
export class AccountActions {
  constructor(
    private readonly api: ApiClient,
    private readonly auth: AuthActions,
  ) {}

  /** Deletes the account for good. The answer comes only while the session lasts, which ends afterwards. */
  async delete(): Promise<void> {
    await this.api.send('DELETE', path`/users/me`)
    await this.auth.endSessionAfter()
  }
}

export const accountActionsProvider = provider(
  'accountActions',
  ref => new AccountActions(ref.watch(apiClientProvider), ref.watch(authActionsProvider)),
)
