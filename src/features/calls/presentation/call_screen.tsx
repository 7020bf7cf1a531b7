import { useEffect, useState } from 'react'
import { PipMinimiseButton } from '@/app/widgets/pip/pip_minimise_button'
import { useOperations, useWatch } from '@/platform/container/react'
import { useGuard, usePage } from '@/platform/navigation/use_page'
import { callControllerProvider } from './call_controller/call_controller'
import { CallView } from './call_view'
import { callKeyOf, useCallScreen } from './minimised_call'

/** The member's call. */
export default function CallScreen() {
  const session = useWatch(callControllerProvider)
  const call = useOperations(callControllerProvider)
  const { phase } = session
  // On its way out, the page still says how the call has ended.
  const [shown, show] = useState(session)
  if (phase !== 'idle' && session !== shown) show(session)
  const { nav, page } = usePage()
  useCallScreen()
  // The last run of the app may have left this page. But a notification opens it before the call is known.
  useEffect(() => {
    if (phase !== 'idle') return
    let isWanted = false
    void call.looked.then(() => isWanted || nav.close(page))
    return () => {
      isWanted = true
    }
  }, [phase, call, nav, page])
  const isAwaited =
    phase === 'dialing' || phase === 'answering' || (phase === 'active' && !session.connectedAt)
  // Back gives up a call that has not begun, and leaves none that rings or goes on.
  useGuard(
    phase === 'idle' || phase === 'finished'
      ? undefined
      : () => {
          if (isAwaited) call.hangUp()
          return false
        },
  )
  const key = callKeyOf(session)
  return <CallView session={shown} call={call} minimise={key && <PipMinimiseButton pipKey={key} />} />
}
