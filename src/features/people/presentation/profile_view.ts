import { appLocaleProvider } from '@/core/l10n/localizations'
import type { ApiClient } from '@/core/network/api_client'
import { isMissing } from '@/core/network/api_exception'
import { path } from '@/core/network/api_path'
import { apiClientProvider } from '@/core/providers'
import { accountValue } from '@/core/values/account_value'
import { LoadedValue } from '@/core/values/loaded_value'
import { controllerFamily } from '@/platform/container/container'
import { profileChangesProvider } from '../data/profile_changes'
import { onRelationChange, type RelationChange, relationNewsProvider } from '../data/relations'
import { type ProfileView, readProfileView } from '../domain/profile'

/** The profile of a member, as long as somebody looks at it. */
class ProfileViewController extends LoadedValue<ProfileView> {
  constructor(api: ApiClient, reference: string) {
    super(() => api.getObject(path`/profiles/${reference}`, readProfileView))
  }

  changed({ userId, outcome }: RelationChange) {
    this.update(profile => {
      if (profile.user.id !== userId || !profile.relationship) return profile
      const relationship = { ...profile.relationship, ...outcome }
      const isLetIn = relationship.follow === 'following' || !profile.isPrivate
      // The service's own rule, applied here: until it answers, the page must not show half of a change.
      return { ...profile, relationship, canSeeContent: isLetIn && !relationship.blockedByYou }
    })
  }

  protected override async load() {
    try {
      await super.load()
    } catch (error) {
      // There is no such member, or they have blocked this one: nothing of the profile may stay.
      if (isMissing(error)) this.state = { error, busy: false }
      throw error
    }
  }
}

/** A member's profile, by their id or username. */
export const profileViewProvider = controllerFamily('profileView', (ref, reference: string) => {
  const profile = new ProfileViewController(ref.watch(apiClientProvider), reference)
  onRelationChange(ref, change => profile.changed(change))
  const heard = ref.watch(profileChangesProvider).listen(userId => {
    if ([reference, profile.state.value?.user.id].includes(userId)) profile.upkeep.mayHaveChanged()
  })
  ref.onDispose(heard)
  // The service names cities in the member's language.
  ref.listen(appLocaleProvider, () => profile.upkeep.mayHaveChanged())
  return accountValue(ref, profile, relationNewsProvider)
})
