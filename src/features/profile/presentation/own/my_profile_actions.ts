import { meProvider } from '@/core/auth/me'
import { sessionUserIdProvider } from '@/core/auth/session'
import { Json, type JsonObject } from '@/core/json'
import { path } from '@/core/network/api_path'
import { ownOutboxProvider } from '@/core/outbox/own_outbox'
import { repeals } from '@/core/outbox/own_record_parcels'
import { apiClientProvider } from '@/core/providers'
import { profileChangesProvider } from '@/features/people/data/profile_changes'
import { readMyProfile } from '@/features/people/domain/profile'
import { provider } from '@/platform/container/container'
import { newsIn, type ProfileChange, writeProfileChange } from '../../domain/profile_change'
import { isUsernameRefusal } from '../../domain/username_refusal'
import { appearanceParcels } from '../tavo_plus/appearance'
import { myProfileProvider } from './my_profile'

/** What the actions need of the member's own record. */
interface OwnRecord {
  readonly state: { readonly value?: JsonObject }
  merge(change: JsonObject): void
  refreshQuietly(): Promise<void>
}

/** Changes the member's own profile, for a form that waits for the answer. */
export class MyProfileActions {
  constructor(
    /** Gives what the service has changed in the record. */
    private readonly send: (change: ProfileChange) => Promise<JsonObject>,
    private readonly me: OwnRecord,
    private readonly tellOthers: () => void,
    private readonly changeAppearance: (change: ProfileChange) => Promise<void>,
  ) {}

  async change({ background, ...change }: ProfileChange): Promise<void> {
    await this.#change(change)
    // The background goes through the outbox, as everywhere: an older choice may still be on its way there.
    if (background) await this.changeAppearance({ background })
  }

  async #change(change: ProfileChange): Promise<void> {
    const { value } = this.me.state
    const news = value ? newsIn(change, readMyProfile(Json.of(value))) : change
    if (Object.keys(news).length === 0) return
    try {
      this.me.merge(await this.send(news))
    } catch (error) {
      // When only the answer was lost, the change is in force. A refusal may come from what was changed elsewhere.
      const refreshed = this.me.refreshQuietly()
      if (isUsernameRefusal(error)) await refreshed
      throw error
    } finally {
      this.tellOthers()
    }
  }
}

/** Changes how the member appears to others. Settles when the change is in the outbox. */
export const changeAppearanceProvider = provider(
  'changeAppearance',
  ref => {
    const outbox = ref.watch(ownOutboxProvider)
    return async (change: ProfileChange) => {
      await outbox.restored()
      const { value } = ref.read(myProfileProvider)
      const news = value ? newsIn(change, value) : change
      if (Object.keys(news).length > 0) await outbox.replace(appearanceParcels, news, repeals(news))
    }
  },
  { keepAlive: true },
)

export const myProfileActionsProvider = provider(
  'myProfileActions',
  ref => {
    const api = ref.watch(apiClientProvider)
    const userId = ref.watch(sessionUserIdProvider)
    const changes = ref.watch(profileChangesProvider)
    return new MyProfileActions(
      change =>
        api.send('PATCH', path`/users/me`, { body: writeProfileChange(change), read: json => json.raw }),
      ref.watch(meProvider.controller),
      () => userId !== undefined && changes.tell(userId),
      ref.watch(changeAppearanceProvider),
    )
  },
  // What was changed is saved, also when the member leaves the page at once.
  { keepAlive: true },
)
