/*
 * Shows the cases of one status, chosen with chips, as a list in pages. The choice lives in
 * `CaseQueueTab` and decides which provider `CaseList` watches. The status is also the key of
 * `CaseList`, so React builds the list anew at each change and nothing held inside it carries over
 * to another status.
 */
import { useEffect, useState } from 'react'
import { ChoiceChips } from '@/app/widgets/chips/choice_chips'
import { PagedView } from '@/app/widgets/paged/paged_view'
import { EmptyHint } from '@/app/widgets/states/states'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { useOperations, useWatch } from '@/platform/container/react'
import { type CaseStatus, type CaseSummary, caseStatuses } from '../../domain/moderation_case'
import { caseQueueProvider } from '../staff_lists'
import styles from '../staff_tab.module.css'
import { CaseTile } from './case_tile'

/**
 * The keys `open`, `actioned` and `dismissed` must match `caseStatuses`, since the chips look up
 * their labels by status.
 */
const queueTexts = texts({
  en: {
    which: 'Reports',
    open: 'Open',
    actioned: 'Violations',
    dismissed: 'Dismissed',
    empty: 'No reports',
  },
  ru: {
    which: 'Жалобы',
    open: 'Открытые',
    actioned: 'Нарушения',
    dismissed: 'Отклонённые',
    empty: 'Жалоб нет',
  },
})

export function CaseQueueTab() {
  const t = useTexts(queueTexts)
  const [status, choose] = useState<CaseStatus>('open')
  // Whoever reads the queue opens a case next.
  useEffect(() => void import('./case_screen').catch(() => {}), [])
  return (
    <div className={styles.tab}>
      <div className={styles.choice}>
        <ChoiceChips
          label={t.which}
          options={caseStatuses.map(value => ({ value, label: t[value] }))}
          value={status}
          onChanged={choose}
        />
      </div>
      <CaseList key={status} status={status} />
    </div>
  )
}

/**
 * Defined outside the components, so it stays the same function from one render to the next.
 */
const row = (summary: CaseSummary) => <CaseTile summary={summary} />

function CaseList({ status }: { status: CaseStatus }) {
  const t = useTexts(queueTexts)
  const queue = caseQueueProvider(status)
  return (
    <PagedView
      state={useWatch(queue)}
      controller={useOperations(queue)}
      row={row}
      empty={<EmptyHint text={t.empty} />}
    />
  )
}
