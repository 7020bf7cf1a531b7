/*
 * Looks for a newer build when the state doesn't hold one yet, and loads the module with the offer
 * once there is one.
 */
import type { NewerBuild } from '@/core/config/newer_build'
import type { Ref } from '@/platform/container/container'
import { isNewerBuild } from '../domain/app_update'
import { appUpdateProvider } from './app_update_provider'

/** What is offered to who misses a part of this build. */
export function newerBuild(ref: Ref): NewerBuild {
  const offer = async () => {
    const updates = ref.read(appUpdateProvider.controller)
    if (!isNewerBuild(updates.state.value)) await updates.check()
    if (!isNewerBuild(updates.state.value)) return undefined
    // A failed import ends like a search without result: undefined.
    return import('./offered_update').catch(() => undefined)
  }
  return {
    find: async () => (await offer())?.OfferedUpdate,
    tell: async () => (await offer())?.tellOfUpdate(ref),
  }
}
