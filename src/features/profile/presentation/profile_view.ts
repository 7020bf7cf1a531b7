import { sessionUserIdProvider } from '@/core/auth/session'
import { appLocaleProvider } from '@/core/l10n/localizations'
import { LoadedValue } from '@/core/loaded_value'
import type { ApiClient } from '@/core/network/api_client'
import { ApiException } from '@/core/network/api_exception'
import { path } from '@/core/network/api_path'
import { apiClientProvider } from '@/core/providers'
import { RefreshQueue } from '@/core/refresh_queue'
import { followRelations, type RelationChange } from '@/features/people/presentation/relations_revision'
import { controllerFamily } from '@/platform/container/container'
import { type ProfileView, readProfileView } from '../domain/profile'

/** The service knows of no such member, or hides them from the signed-in one. */
export const isMissing = (error: unknown) => error instanceof ApiException && error.statusCode === 404

/** The profile of a member, as long as somebody looks at it. */
class ProfileViewController extends LoadedValue<ProfileView> {
  readonly #queue = new RefreshQueue(() => this.#load())

  constructor(
    private readonly api: ApiClient,
    private readonly reference: string,
  ) {
    super({ busy: true })
  }

  /** A failure reaches the caller. */
  refresh(): Promise<void> {
    return this.#queue.request()
  }

  async refreshQuietly() {
    await this.refresh().catch(error => this.reportFailure(error))
  }

  changed({ userId, outcome }: RelationChange) {
    this.update(profile => {
      if (profile.user.id !== userId || !profile.relationship) return profile
      const relationship = { ...profile.relationship, ...outcome }
      const isLetIn = relationship.follow === 'following' || !profile.isPrivate
      // By the service's rule, so that the page does not show half of a change until it has answered.
      return { ...profile, relationship, canSeeContent: isLetIn && !relationship.blockedByYou }
    })
  }

  async #load() {
    try {
      await this.load(() => this.api.getObject(path`/profiles/${this.reference}`, readProfileView))
    } catch (error) {
      // Nothing of it may stay.
      if (isMissing(error)) this.state = { error, busy: false }
      throw error
    }
  }
}

/** By the member's id or username. */
export const profileViewProvider = controllerFamily('profileView', (ref, reference: string) => {
  const profile = new ProfileViewController(ref.watch(apiClientProvider), reference)
  // The page is about to go.
  if (ref.watch(sessionUserIdProvider) === undefined) return profile

  followRelations(ref, {
    changed: change => profile.changed(change),
    refresh: () => profile.refreshQuietly(),
  })
  // The service names cities in the member's language.
  ref.listen(appLocaleProvider, () => profile.refreshQuietly())
  void profile.refreshQuietly()
  return profile
})
