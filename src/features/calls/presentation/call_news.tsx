import { Spoken } from '@/app/widgets/spoken/spoken'
import { useLocalizations } from '@/core/l10n/react'
import { useWatch } from '@/platform/container/react'
import { callControllerProvider } from './call_controller/call_controller'
import { callPeerName, callStatus } from './call_status'

/** Tells those who listen to the screen who calls: of a page that opens, they hear nothing by themselves. */
export function CallNews() {
  const l10n = useLocalizations()
  const session = useWatch(callControllerProvider)
  const isRinging = session.phase === 'incoming'
  return <Spoken isNews>{isRinging && `${callPeerName(l10n, session)}: ${callStatus(l10n, session)}`}</Spoken>
}
