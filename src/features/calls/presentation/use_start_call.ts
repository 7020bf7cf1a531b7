import { useCallback } from 'react'
import { useMayEnd } from '@/app/widgets/dialogs/endings'
import { useScope } from '@/platform/container/react'
import { type CallController, callControllerProvider } from './call_controller/call_controller'

/** Calls somebody. What a call would end for others is asked about first. */
export function useStartCall(): CallController['startCall'] {
  const scope = useScope()
  const mayEnd = useMayEnd()
  return useCallback(
    async (...how) => {
      const isFree = scope.read(callControllerProvider).phase === 'idle'
      if (isFree && (await mayEnd())) await scope.read(callControllerProvider.controller).startCall(...how)
    },
    [mayEnd, scope],
  )
}
