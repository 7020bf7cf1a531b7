import { meProvider, partOfMe } from '@/core/auth/me'
import { readAnew } from '@/core/read_anew'
import { relationNewsProvider } from '@/features/people/data/relations'
import { readMyProfile } from '@/features/people/domain/profile'
import { asyncFamily, provider } from '@/platform/container/container'

const profileInRecordProvider = partOfMe('myProfile', readMyProfile)

/** The signed-in member's own profile. Its counts follow from what others do as well. */
export const myProfileProvider = provider('myProfile', ref => {
  const { upkeep } = ref.watch(meProvider.controller)
  ref.onDispose(ref.watch(relationNewsProvider).listen(() => upkeep.mayHaveChanged()))
  return ref.watch(profileInRecordProvider)
})

/** True when the profile is known as it was when this page opened, or later. */
export const isProfileFreshProvider = asyncFamily('isProfileFresh', async (ref, _page: number) => {
  const me = ref.watch(meProvider.controller)
  await readAnew(ref, () => me.refresh())
  return true
})
