import type { ApiClient } from '@/core/network/api_client'
import { publicApiClientProvider } from '@/core/network/api_clients'
import { path } from '@/core/network/api_path'
import { apiClientProvider } from '@/core/providers'
import { provider } from '@/platform/container/container'

export class PushRepository {
  constructor(
    private readonly api: ApiClient,
    private readonly open: ApiClient,
  ) {}

  /** The key for a subscription at the browser's push server. Without a key, the service reaches open windows only. */
  key(): Promise<string | undefined> {
    return this.open.getObject(path`/push/key`, json => json.optional.text('key'))
  }

  registerToken(token: string): Promise<void> {
    return this.api.send('PUT', path`/push/token`, { body: { token, subscriptionAlerts: true } })
  }
}

export const pushRepositoryProvider = provider(
  'pushRepository',
  ref => new PushRepository(ref.watch(apiClientProvider), ref.watch(publicApiClientProvider)),
)
