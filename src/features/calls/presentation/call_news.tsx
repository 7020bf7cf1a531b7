import { Spoken } from '@/app/widgets/spoken/spoken'
import { useLocalizations } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { useWatch } from '@/platform/container/react'
import { callControllerProvider } from './call_controller/call_controller'
import { callPeerName, callStatus } from './call_status'

const newsTexts = texts({ en: { isThere: 'on the line' }, ru: { isThere: 'на связи' } })

/** Tells those who listen to the screen who calls, and when both can talk: others see the clock begin. */
export function CallNews() {
  const l10n = useLocalizations()
  const session = useWatch(callControllerProvider)
  const isThere = session.phase === 'active' && session.line === 'connected' && !session.isAlone
  const news = isThere
    ? l10n.of(newsTexts).isThere
    : session.phase === 'incoming' && callStatus(l10n, session)
  return <Spoken isNews>{news && `${callPeerName(l10n, session)}: ${news}`}</Spoken>
}
