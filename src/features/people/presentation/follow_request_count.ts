import { asyncProvider } from '@/platform/container/container'
import { peopleRepositoryProvider } from '../data/people_repository'
import { relationsRevisionProvider } from './relations_revision'

/** How many wait for the member's answer. */
export const followRequestCountProvider = asyncProvider('followRequestCount', ref => {
  ref.watch(relationsRevisionProvider)
  return ref.watch(peopleRepositoryProvider).countRequests()
})
