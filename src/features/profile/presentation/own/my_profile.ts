import { meProvider, partOfMe } from '@/core/auth/me'
import { readOnce } from '@/core/values/read_once'
import { relationNewsProvider } from '@/features/people/data/relations'
import { type MyProfile, readMyProfile } from '@/features/people/domain/profile'
import { controllerFamily, type Loaded, provider } from '@/platform/container/container'
import { withAppearance } from '../../domain/profile_change'
import { wantedAppearanceProvider } from '../tavo_plus/appearance'

const profileInRecordProvider = partOfMe('myProfile', readMyProfile)

/** The signed-in member's own profile, with what is on its way to the service. Others change its counts, too. */
export const myProfileProvider = provider('myProfile', (ref): Loaded<MyProfile> => {
  const { upkeep } = ref.watch(meProvider.controller)
  ref.onDispose(ref.watch(relationNewsProvider).listen(() => upkeep.mayHaveChanged()))
  const appearance = ref.watch(wantedAppearanceProvider)
  const { value, ...state } = ref.watch(profileInRecordProvider)
  if (!value) return state
  return appearance ? { ...state, value: withAppearance(value, appearance) } : { ...state, busy: true }
})

/** True when the profile is known as it was when this page opened, or later. */
export const isProfileFreshProvider = controllerFamily('isProfileFresh', (ref, _page: number) => {
  const me = ref.watch(meProvider.controller)
  return readOnce(ref, async () => {
    await me.refresh()
    return true
  })
})
