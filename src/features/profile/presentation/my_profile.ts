import { meProvider, partOfMe } from '@/core/auth/me'
import { relationNewsProvider } from '@/features/people/data/relations'
import { readMyProfile } from '@/features/people/domain/profile'
import { provider } from '@/platform/container/container'

const profileInRecordProvider = partOfMe('myProfile', readMyProfile)

/** The signed-in member's own profile. Its counts follow from what others do as well. */
export const myProfileProvider = provider('myProfile', ref => {
  const { upkeep } = ref.watch(meProvider.controller)
  ref.onDispose(ref.watch(relationNewsProvider).listen(() => upkeep.mayHaveChanged()))
  return ref.watch(profileInRecordProvider)
})
