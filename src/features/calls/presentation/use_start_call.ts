import { useCallback } from 'react'
import { useMayEnd } from '@/app/widgets/dialogs/endings'
import { useOperations } from '@/platform/container/react'
import { type CallController, callControllerProvider } from './call_controller/call_controller'

/** Calls somebody. What a call would end for others is asked about first. */
export function useStartCall(): CallController['startCall'] {
  const { startCall } = useOperations(callControllerProvider)
  const mayEnd = useMayEnd()
  return useCallback(
    async (...how) => {
      if (await mayEnd()) await startCall(...how)
    },
    [mayEnd, startCall],
  )
}
