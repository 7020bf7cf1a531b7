/*
 * Lists the escalated members under a paragraph that states the limits which bring a member here.
 * The numbers in that paragraph come from the moderation limits and not from the texts, so the
 * explanation follows the limits in force. The list can be reloaded by pulling, or by the retry
 * shown while there is no value yet.
 */
import { useRef } from 'react'
import { PullToRefresh } from '@/app/widgets/paged/pull_to_refresh'
import { ContentToCome, EmptyHint } from '@/app/widgets/states/states'
import { countedRefusals } from '@/core/l10n/counted_refusals'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { moderationLimitsProvider } from '@/features/moderation/domain/moderation_limits'
import { useOperations, useWatch } from '@/platform/container/react'
import { StaffUserTile } from '../staff_user_tile'
import { escalationsProvider } from '../staff_values'
import styles from './escalations_tab.module.css'

const escalationTexts = texts({
  en: {
    // The window arrives as a finished phrase and not as a number, because the form of the word
    // for days depends on the count and on the language. withinDays makes that phrase.
    meaning: (strikes: number, window: string) =>
      `An admin decides: ${strikes} or more strikes ${window}, suspensions for harm to children, strikes on staff`,
    empty: 'No one',
  },
  ru: {
    meaning: (strikes, window) =>
      `Решает админ: ${strikes} и больше страйков ${window}, приостановка за вред детям, страйки у сотрудников`,
    empty: 'Никого',
  },
})

/** The members about whom only an admin decides. */
export function EscalationsTab() {
  const t = useTexts(escalationTexts)
  const { withinDays } = useTexts(countedRefusals)
  const { escalationStrikes, strikeWindowDays } = useWatch(moderationLimitsProvider)
  const { value: members, error, busy } = useWatch(escalationsProvider)
  const escalations = useOperations(escalationsProvider)
  const scroller = useRef<HTMLDivElement>(null)
  // An empty array is truthy, so a loaded list without members passes this check and gets the hint
  // below, still with pull to refresh.
  if (!members) return <ContentToCome {...{ error, busy }} onRetry={() => escalations.refreshQuietly()} />
  return (
    <PullToRefresh refresh={() => escalations.refresh()} scroller={scroller}>
      <p className={styles.meaning}>{t.meaning(escalationStrikes, withinDays(strikeWindowDays))}</p>
      {members.length === 0 && <EmptyHint text={t.empty} />}
      {members.map(user => (
        <StaffUserTile key={user.id} user={user} />
      ))}
    </PullToRefresh>
  )
}
