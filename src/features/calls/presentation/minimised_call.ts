import { pipControllerProvider } from '@/core/pip/pip_controller'
import { provider } from '@/platform/container/container'
import type { CallSession } from '../domain/call_session'
import { callControllerProvider } from './call_controller/call_controller'

/** By which the small window knows a call. */
export const callKeyOf = (session: CallSession) =>
  session.phase === 'idle' || !session.call ? undefined : `call:${session.call.id}`

/** Whether the member's call lies in the small window, and not on its screen. */
export const isCallMinimisedProvider = provider('isCallMinimised', ref => {
  const key = ref.watch(callControllerProvider, callKeyOf)
  return key !== undefined && ref.watch(pipControllerProvider).includes(key)
})
