/*
 * Offers the signed-in member of the staff two steps on a case: to take it, and to go on to the
 * decision. Which of them appear follows from `canDecide` as the service sent it, from who is
 * assigned, and from the `contentHide` permission. Taking and deciding are tracked by separate
 * providers, and each makes its own button busy.
 */
import { useEffect } from 'react'
import { Button } from '@/app/widgets/button/button'
import { myPermissionsProvider } from '@/core/auth/permissions'
import { sessionUserIdProvider } from '@/core/auth/session'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { useOperations, useWatch } from '@/platform/container/react'
import { usePage } from '@/platform/navigation/use_page'
import type { CaseDetails } from '../../domain/moderation_case'
import { decisionLocation } from '../../staff_locations'
import { staffActionsProvider } from '../staff_actions'
import styles from './case_actions.module.css'
import { isBeingDecidedProvider } from './decision_parcels'

const actionTexts = texts({
  en: {
    take: 'Take the report',
    takeOver: 'Take over',
    decide: 'Decision',
    byOthers: 'Another moderator or an admin decides on this report',
  },
  ru: {
    take: 'Взять в работу',
    takeOver: 'Забрать себе',
    decide: 'Решение',
    byOthers: 'Решение по этой жалобе принимает другой модератор или админ',
  },
})

/** The buttons below an open case. */
export function CaseActions({ details: { id, assigneeId, canDecide } }: { details: CaseDetails }) {
  const t = useTexts(actionTexts)
  const { nav } = usePage()
  const myId = useWatch(sessionUserIdProvider)
  const mayDecide = useWatch(myPermissionsProvider, permissions => permissions.has('contentHide'))
  const actions = useOperations(staffActionsProvider)
  // The provider's value holds the ids under way, so taking another case does not make this button
  // busy.
  const isBeingTaken = useWatch(staffActionsProvider, under => under.has(id))
  const isBeingDecided = useWatch(isBeingDecidedProvider(id))
  // The next step is loaded now, so that whoever has read a case can also decide it without a network.
  useEffect(() => void import('./decision_sheet').catch(() => {}), [])
  // Stands below the hooks because React needs the same ones in the same order at each render,
  // also when `canDecide` changes.
  if (!canDecide) return <p className={styles.byOthers}>{t.byOthers}</p>
  // While `myId` is set, a case without an assignee is not mine either: the button then says "Take
  // the report", and with somebody else's id "Take over".
  const isMine = assigneeId === myId
  // Being mine rules out the first button and the lacking permission the second, so the row would
  // be empty.
  if (isMine && !mayDecide) return null
  return (
    <div className={styles.actions}>
      {!isMine && (
        <Button
          kind="outlined"
          busy={isBeingTaken}
          disabled={isBeingDecided}
          onClick={() => actions.assign(id)}
        >
          {assigneeId === undefined ? t.take : t.takeOver}
        </Button>
      )}
      {mayDecide && (
        <Button busy={isBeingDecided} onClick={() => void nav.push(decisionLocation(id))}>
          {t.decide}
        </Button>
      )}
    </div>
  )
}
