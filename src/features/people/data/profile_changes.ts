import { sessionGenerationProvider } from '@/core/auth/session'
import { Events } from '@/core/events'
import { provider } from '@/platform/container/container'

/** The ids of members whose profile has changed by what was done here. */
export const profileChangesProvider = provider('profileChanges', ref => {
  ref.watch(sessionGenerationProvider)
  return new Events<string>()
})
