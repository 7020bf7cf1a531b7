/*
 * Shows the member's past calls as a paged list, or a hint while there are none. The list's state
 * and its operations come from the same provider, and each row is handed the member's id and a way
 * to call back.
 */
import { useCallback } from 'react'
import { PagedView } from '@/app/widgets/paged/paged_view'
import { EmptyHint } from '@/app/widgets/states/states'
import { TopBar } from '@/app/widgets/top_bar/top_bar'
import { sessionUserIdProvider } from '@/core/auth/session'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { useOperations, useWatch } from '@/platform/container/react'
import type { CallInfo } from '../domain/call_info'
import { callHistoryProvider } from './call_history'
import { CallTile } from './call_tile'
import { useStartCall } from './use_start_call'

const historyTexts = texts({
  en: { empty: 'No calls yet. You can call from a chat' },
  ru: { empty: 'Звонков пока не было. Позвонить можно из переписки' },
})

export default function CallHistoryScreen() {
  const t = useTexts(historyTexts)
  const myId = useWatch(sessionUserIdProvider) ?? ''
  const startCall = useStartCall()
  // Stays the same function until the id or startCall changes, so that a mere redraw does not hand
  // PagedView a new row.
  const row = useCallback(
    (call: CallInfo) => <CallTile call={call} myId={myId} callBack={startCall} />,
    [myId, startCall],
  )
  return (
    <>
      <TopBar />
      <PagedView
        state={useWatch(callHistoryProvider)}
        controller={useOperations(callHistoryProvider)}
        row={row}
        empty={<EmptyHint text={t.empty} />}
      />
    </>
  )
}
