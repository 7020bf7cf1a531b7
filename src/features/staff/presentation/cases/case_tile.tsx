/*
 * Turns a case summary into one row: an icon for what was reported, tinted by the top reason,
 * chips for the state of the case, and a line with the reason, the number of reports, the reported
 * member and the age. The row works from the summary alone and does not load the details of the
 * case. A tap pushes the location built from the case's id.
 */
import {
  CircleDashed,
  Image,
  type LucideIcon,
  MessageCircle,
  MessagesSquare,
  Radio,
  Sparkle,
  UserRound,
} from 'lucide-react'
import { dot } from '@/core/l10n/dot'
import { useLocalizations, useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { reportReasonLabel } from '@/features/moderation/domain/report_reason'
import { type ReportTarget, reportTargetLabel } from '@/features/moderation/domain/report_target'
import { UserNameSpan } from '@/features/people/presentation/user_name'
import { usePage } from '@/platform/navigation/use_page'
import type { CaseSummary } from '../../domain/moderation_case'
import { caseLocation } from '../../staff_locations'
import { reasonTone } from '../staff_labels'
import { StaffRow } from '../staff_row'
import { ShortAge, StaffChip } from '../staff_section'
import styles from './case_tile.module.css'

export const caseTexts = texts({
  en: {
    hidden: 'hidden',
    inProgress: 'in progress',
    reports: (count: number) => `reports: ${count}`,
    deletedAccount: 'deleted account',
  },
  ru: {
    hidden: 'скрыто',
    inProgress: 'в работе',
    reports: count => `жалоб: ${count}`,
    deletedAccount: 'удалённый аккаунт',
  },
})

/**
 * The Record over ReportTarget makes the compiler ask for an icon as soon as a target is added. A
 * message and a comment share one icon, so the row's title is what tells them apart.
 */
const icons: Readonly<Record<ReportTarget, LucideIcon>> = {
  user: UserRound,
  message: MessageCircle,
  story: CircleDashed,
  storyHighlight: Sparkle,
  liveStream: Radio,
  liveChatMessage: MessagesSquare,
  post: Image,
  comment: MessageCircle,
}

/** A case in the queue. */
export function CaseTile({ summary }: { summary: CaseSummary }) {
  const l10n = useLocalizations()
  const t = useTexts(caseTexts)
  const { nav } = usePage()
  // An absent targetUser is shown as a deleted account, so the line keeps its four parts. The chip
  // for work in progress needs both an open case and an assignee: a closed case that still names
  // its assignee does not get it.
  const { id, targetType, topReason, status, reportsCount, targetUser, createdAt } = summary
  const Icon = icons[targetType]
  return (
    <StaffRow
      title={reportTargetLabel(l10n, targetType)}
      leading={
        <span className={styles.icon}>
          <Icon size={22} color={`var(--${reasonTone(topReason)})`} aria-hidden="true" />
        </span>
      }
      chips={
        <>
          {summary.autoHidden && <StaffChip label={t.hidden} />}
          {status === 'open' && summary.assigneeId !== undefined && <StaffChip label={t.inProgress} />}
        </>
      }
      onClick={() => void nav.push(caseLocation(id))}
    >
      <p>
        {reportReasonLabel(l10n, topReason)}
        {dot}
        {t.reports(reportsCount)}
        {dot}
        {targetUser ? <UserNameSpan user={targetUser} isLink /> : t.deletedAccount}
        {dot}
        <ShortAge since={createdAt} />
      </p>
    </StaffRow>
  )
}
