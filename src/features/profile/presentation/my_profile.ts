import { meProvider, partOfMe } from '@/core/auth/me'
import { relationsRevisionProvider } from '@/features/people/presentation/relations_revision'
import { provider } from '@/platform/container/container'
import { readProfile } from '../domain/profile'

const profileInRecordProvider = partOfMe('myProfile', readProfile)

/** The signed-in member's own profile. Its counts follow from what others do as well. */
export const myProfileProvider = provider('myProfile', ref => {
  const me = ref.watch(meProvider.controller)
  ref.listen(relationsRevisionProvider, () => me.refreshQuietly())
  return ref.watch(profileInRecordProvider)
})
