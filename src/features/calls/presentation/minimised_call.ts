import { useEffect } from 'react'
import { pipControllerProvider } from '@/core/pip/pip_controller'
import { Controller, controllerProvider, provider } from '@/platform/container/container'
import { useOperations } from '@/platform/container/react'
import { useLife } from '@/platform/navigation/use_page'
import type { CallSession } from '../domain/call_session'
import { callControllerProvider } from './call_controller/call_controller'

/** The key by which the small window knows a call. */
export const callKeyOf = (session: CallSession) =>
  session.phase === 'idle' || !session.call ? undefined : `call:${session.call.id}`

/** Whether the member has put their call into the small window: its screen has closed. */
export const isCallMinimisedProvider = provider('isCallMinimised', ref => {
  const key = ref.watch(callControllerProvider, callKeyOf)
  return key !== undefined && ref.watch(pipControllerProvider).includes(key)
})

/** How many screens show the call. Undefined before the first one has opened. */
class CallScreens extends Controller<number | undefined> {
  readonly add = () => {
    this.state = (this.state ?? 0) + 1
    return () => {
      this.state = this.state! - 1
    }
  }
}

const callScreensProvider = controllerProvider('callScreens', () => new CallScreens(undefined), {
  keepAlive: true,
})

/** Counts the screen of the call as long as it can be seen. */
export function useCallScreen() {
  const { isPainted } = useLife()
  const { add } = useOperations(callScreensProvider)
  useEffect(() => (isPainted ? add() : undefined), [isPainted, add])
}

const sending: readonly CallSession['phase'][] = ['dialing', 'answering', 'active']

/** Whether a call that has this phone's microphone lies under other pages: then the small window shows it. */
export const isCallCoveredProvider = provider(
  'isCallCovered',
  ref =>
    ref.watch(callControllerProvider, ({ phase }) => sending.includes(phase)) &&
    ref.watch(callScreensProvider) === 0,
)
