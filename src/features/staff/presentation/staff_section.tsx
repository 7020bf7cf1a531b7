/*
 * Small building blocks for the staff screens: a titled box, a row of chips, a chip for the reason
 * of a report, and a short age. They hold no state, and take their wording from the current
 * localizations.
 */
import type { CSSProperties, ReactNode } from 'react'
import { SectionTitle } from '@/app/widgets/rows/section_title'
import { useLocalizations } from '@/core/l10n/react'
import { type ReportReason, reportReasonLabel } from '@/features/moderation/domain/report_reason'
import { reasonTone, type Tone } from './staff_labels'
import styles from './staff_section.module.css'

/** One part of a case or of a member's record. */
export function StaffSection({ title, children }: { title: string; children: ReactNode }) {
  return (
    <section>
      <SectionTitle text={title} />
      <div className={styles.box}>{children}</div>
    </section>
  )
}

export function StaffChips({ children }: { children: ReactNode }) {
  return <div className={styles.chips}>{children}</div>
}

/**
 * The tone is the name of a CSS variable without its dashes: `muted` sets `--tone` to
 * `var(--muted)`, which the stylesheet can then use. The cast is needed because React's style type
 * knows no custom properties.
 */
export function StaffChip({ label, tone = 'muted' }: { label: string; tone?: Tone }) {
  return (
    <span className={styles.chip} style={{ '--tone': `var(--${tone})` } as CSSProperties}>
      {label}
    </span>
  )
}

export function ReasonChip({ reason }: { reason: ReportReason }) {
  return <StaffChip label={reportReasonLabel(useLocalizations(), reason)} tone={reasonTone(reason)} />
}

/** As in "9 h", within a sentence. */
export function ShortAge({ since }: { since: Date }) {
  return <span className={styles.age}>{useLocalizations().formatShortAge(since)}</span>
}
