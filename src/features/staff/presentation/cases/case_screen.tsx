/*
 * Shows one case: chips for its state, the reported content, the reports, the author and, once
 * there is one, the decision. `CaseScreen` watches the case by its id and hands the loaded details
 * down, so the components below do not fetch the case themselves. Until there is a value, a view
 * for waiting and errors takes the place of everything, with a way to retry. The buttons stand
 * outside the scrolling body and only while the status is open, so they go once another status
 * arrives.
 */
import { ChevronRight } from 'lucide-react'
import { ScrollBody } from '@/app/widgets/layout/scroll_body'
import { ContentToCome } from '@/app/widgets/states/states'
import { TopBar } from '@/app/widgets/top_bar/top_bar'
import { countedRefusals } from '@/core/l10n/counted_refusals'
import { dot } from '@/core/l10n/dot'
import { useLocalizations, useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { sanctionReasonText } from '@/core/moderation/sanction_reason'
import { peerDisplayName } from '@/features/chat/presentation/conversation/peer_name'
import { moderationLimitsProvider } from '@/features/moderation/domain/moderation_limits'
import { reportTargetLabel } from '@/features/moderation/domain/report_target'
import { sanctionTypeLabel } from '@/features/moderation/domain/sanction'
import { UserNameSpan } from '@/features/people/presentation/user_name'
import { useOperations, useWatch } from '@/platform/container/react'
import type { CaseDetails, CaseReport } from '../../domain/moderation_case'
import { OwnWords } from '../own_words'
import { sanctionEndLabel } from '../staff_labels'
import { ReasonChip, ShortAge, StaffChip, StaffChips, StaffSection } from '../staff_section'
import { StaffUserTile } from '../staff_user_tile'
import { caseProvider } from '../staff_values'
import { CaseActions } from './case_actions'
import styles from './case_screen.module.css'
import { caseTexts } from './case_tile'
import { ReportedContentView } from './reported_content_view'

const detailsTexts = texts({
  en: {
    hidden: 'hidden automatically',
    violation: 'violation',
    noViolation: 'no violation',
    // The age is that of the case, taken from its `createdAt`, and not that of the content.
    content: (age: string) => `What was reported · ${age}`,
    // Gets the service's `reportsCount` and not the length of the list: if 40 were counted and 20
    // sent, the title says 40.
    reports: (count: number) => `Reports · ${count}`,
    author: 'Author',
    decision: 'Decision',
    decided: (time: string) => `Decided ${time}`,
    autoModeration: 'Auto-moderation',
    // `window` is not a number of days but a finished phrase, which `withinDays` makes in the same
    // language.
    strikes: (window: string, count: number) => `Strikes ${window}: ${count}`,
  },
  ru: {
    hidden: 'скрыто автоматически',
    violation: 'нарушение',
    noViolation: 'нарушения нет',
    content: age => `Что пожаловались · ${age}`,
    reports: count => `Жалобы · ${count}`,
    author: 'Автор',
    decision: 'Решение',
    decided: time => `Решено ${time}`,
    autoModeration: 'Автомодерация',
    strikes: (window, count) => `Страйков ${window}: ${count}`,
  },
})

/** What was reported, by whom and about whom; below it, what the member of the staff can do about it. */
export default function CaseScreen({ id }: { id: string }) {
  const l10n = useLocalizations()
  // The value alone decides between the two views. `error` and `busy` count only while it is
  // absent, so as long as details are there, a refresh that runs or fails does not take them off
  // the screen.
  const { value: details, error, busy } = useWatch(caseProvider(id))
  // Belongs to the same provider and id as the watch above, so a retry fills the very value that
  // this screen waits for.
  const reload = useOperations(caseProvider(id))
  if (!details)
    return (
      <>
        <TopBar />
        <ContentToCome {...{ error, busy }} onRetry={() => reload.refreshQuietly()} />
      </>
    )
  return (
    <>
      <TopBar title={reportTargetLabel(l10n, details.targetType)} />
      <ScrollBody>
        <CaseBody details={details} />
      </ScrollBody>
      {details.status === 'open' && <CaseActions details={details} />}
    </>
  )
}

/**
 * At most one chip tells the status: an open case gets one only if somebody is assigned, so an
 * open case without an assignee shows just its reason and perhaps that it was hidden.
 */
function CaseBody({ details }: { details: CaseDetails }) {
  const l10n = useLocalizations()
  const t = useTexts(detailsTexts)
  // Shares its words with the tile in the queue, so that both name this state alike.
  const { inProgress } = useTexts(caseTexts)
  // The section about the decision depends on `resolvedAt` and not on the status: without a time,
  // a `resolution` is not shown either.
  const { status, resolvedAt, resolution } = details
  return (
    <>
      {/* Whoever listens hears what has become of it. */}
      <div className={styles.chips} role="status">
        <StaffChips>
          <ReasonChip reason={details.topReason} />
          {details.autoHidden && <StaffChip label={t.hidden} />}
          {status === 'open' && details.assigneeId !== undefined && <StaffChip label={inProgress} />}
          {status === 'actioned' && <StaffChip label={t.violation} tone="red" />}
          {status === 'dismissed' && <StaffChip label={t.noViolation} />}
        </StaffChips>
      </div>
      <StaffSection title={t.content(l10n.formatShortAge(details.createdAt))}>
        <ReportedContentView content={details.content} media={details.media} />
      </StaffSection>
      <StaffSection title={t.reports(details.reportsCount)}>
        {details.reports.map((report, i) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: reports have no names, and only grow in number
          <Report key={i} report={report} />
        ))}
      </StaffSection>
      <StaffSection title={t.author}>
        <Author details={details} />
      </StaffSection>
      {resolvedAt && (
        <StaffSection title={t.decision}>
          <p>{t.decided(l10n.formatDateTime(resolvedAt))}</p>
          {resolution && <p>{resolution}</p>}
        </StaffSection>
      )}
    </>
  )
}

/**
 * `automatic` is asked first and wins even if a reporter came along. A member's report without a
 * reporter gets the name that `peerDisplayName` has for nobody in particular. The details are
 * somebody's own text and therefore go through `OwnWords`, apart from the app's words.
 */
function Report({ report: { reason, automatic, reporter, details, createdAt } }: { report: CaseReport }) {
  const l10n = useLocalizations()
  const t = useTexts(detailsTexts)
  return (
    <div className={styles.report}>
      <ReasonChip reason={reason} />
      <p>
        {automatic && t.autoModeration}
        {!automatic &&
          (reporter ? <UserNameSpan user={reporter} isLink /> : peerDisplayName(l10n, undefined))}
        <span className={styles.muted}>
          {dot}
          <ShortAge since={createdAt} />
        </span>
      </p>
      {details && <OwnWords>{`— ${details}`}</OwnWords>}
    </div>
  )
}

/** Older ones stand in the member's record. */
const mostSanctions = 5

function Author({ details: { targetUser, targetStrikes, targetSanctions } }: { details: CaseDetails }) {
  const l10n = useLocalizations()
  const t = useTexts(detailsTexts)
  const { withinDays } = useTexts(countedRefusals)
  // The length of the window comes from the general limits, whereas the number of strikes comes
  // with the case; the line below puts the two together.
  const { strikeWindowDays } = useWatch(moderationLimitsProvider)
  // Has to follow the hooks above: returning before them would change their number between
  // renders, which React does not allow.
  if (!targetUser) return <p className={styles.muted}>{peerDisplayName(l10n, undefined)}</p>
  return (
    <div className={styles.author}>
      <StaffUserTile user={targetUser} trailing={<ChevronRight aria-hidden="true" />} />
      <p>{t.strikes(withinDays(strikeWindowDays), targetStrikes)}</p>
      {targetSanctions.slice(0, mostSanctions).map(sanction => {
        // Any part may turn out empty. `filter(Boolean)` removes such parts before the join, so
        // four parts with an empty reason give three pieces with two dots, and no dot stands
        // without words beside it.
        const parts = [
          sanctionTypeLabel(l10n, sanction.type),
          sanctionReasonText(l10n, sanction.reason),
          l10n.formatDateTime(sanction.createdAt),
          sanctionEndLabel(l10n, sanction),
        ]
        // A sanction with `revokedAt` stays in the list and is only muted. The date itself serves
        // as the condition; where it is absent, the class name is undefined and React sets none.
        return (
          <p key={sanction.id} className={sanction.revokedAt && styles.muted}>
            {parts.filter(Boolean).join(dot)}
          </p>
        )
      })}
    </div>
  )
}
