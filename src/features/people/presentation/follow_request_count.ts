/*
 * Provides the count of waiting follow requests, bound to the account and to relation news as a
 * reason to ask again.
 */
import { accountValue } from '@/core/values/account_value'
import { LoadedValue } from '@/core/values/loaded_value'
import { controllerProvider } from '@/platform/container/container'
import { peopleRepositoryProvider } from '../data/people_repository'
import { relationNewsProvider } from '../data/relations'

/** How many follow requests wait for the member's answer. */
export const followRequestCountProvider = controllerProvider('followRequestCount', ref => {
  const people = ref.watch(peopleRepositoryProvider)
  const count = accountValue(ref, new LoadedValue(() => people.countRequests()), relationNewsProvider)
  // Not awaited, since the provider has to return its controller at once.
  void count.showKept(() => people.keptRequestCount())
  return count
})
