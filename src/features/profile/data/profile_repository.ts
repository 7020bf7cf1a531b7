import type { Json, JsonObject } from '@/core/json'
import type { ApiClient } from '@/core/network/api_client'
import { path } from '@/core/network/api_path'
import { apiClientProvider } from '@/core/providers'
import { provider } from '@/platform/container/container'
import { type ProfileChange, writeProfileChange } from '../domain/profile_change'

/** What the service changed in the member's own record. */
const readChange = (json: Json): JsonObject => json.raw

/** The signed-in member's own profile at the service. */
export class ProfileRepository {
  constructor(private readonly api: ApiClient) {}

  change(change: ProfileChange): Promise<JsonObject> {
    return this.api.send('PATCH', path`/users/me`, { body: writeProfileChange(change), read: readChange })
  }
}

export const profileRepositoryProvider = provider(
  'profileRepository',
  ref => new ProfileRepository(ref.watch(apiClientProvider)),
)
