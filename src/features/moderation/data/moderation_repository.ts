/*
 * Fetches the member's unseen sanctions and tells the service when one was seen. Both requests go
 * through the app's shared API client, and nothing is remembered here.
 */
import type { ApiClient } from '@/core/network/api_client'
import { path } from '@/core/network/api_path'
import { apiClientProvider } from '@/core/providers'
import { provider } from '@/platform/container/container'
import { readSanction } from '../domain/sanction'

export class ModerationRepository {
  constructor(private readonly api: ApiClient) {}

  /** The sanctions that the member has not seen yet, the oldest first. */
  pendingNotices() {
    // One entry that can't be read, such as one of an unknown type, fails the whole list.
    return this.api.getObject(path`/moderation/me/notices`, json => json.wholeList('sanctions', readSanction))
  }

  /**
   * Deletes the notice of the sanction, which is how the service learns that it need not be told
   * again.
   */
  acknowledgeNotice(sanctionId: string) {
    return this.api.send('DELETE', path`/moderation/me/notices/${sanctionId}`)
  }
}

export const moderationRepositoryProvider = provider(
  'moderationRepository',
  ref => new ModerationRepository(ref.watch(apiClientProvider)),
)
