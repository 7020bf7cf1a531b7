/*
 * Draws a past call in its bubble: an icon for the kind, a title, and a line with the direction
 * and, where known, the length. The record and `isOutgoing` together decide both the title and the
 * missed mark, so the two agree. The title is a button only when there is something to press, and
 * a plain paragraph otherwise.
 */
import { Phone, Video } from 'lucide-react'
import { useHandler } from '@/core/errors/react'
import { useLocalizations } from '@/core/l10n/react'
import { formatMinutesSeconds } from '@/core/l10n/time_formats'
import { type CallRecord, callRecordTitle, isMissedCall } from '@/features/calls/domain/call_record'
import { CallDirection } from '@/features/calls/presentation/call_direction'
import styles from './call_content.module.css'

interface CallContentProps {
  record: CallRecord
  /** Whether the member who looks has called. */
  isOutgoing: boolean
  /** The whole bubble takes the tap. */
  onClick?: (() => unknown) | undefined
}

/** A call of the past, in its bubble. */
export function CallContent({ record, isOutgoing, onClick }: CallContentProps) {
  const l10n = useLocalizations()
  const press = useHandler(onClick)
  // `durationSeconds` is tested against undefined, so a call of 0 seconds still shows its time.
  // The formatter is given milliseconds: 75 seconds go in as 75000.
  const { kind, status, durationSeconds } = record
  const Kind = kind === 'video' ? Video : Phone
  const title = callRecordTitle(l10n, record, isOutgoing)
  return (
    <div className={styles.call} data-missed={isMissedCall(record, isOutgoing) || undefined}>
      <Kind size={20} aria-hidden="true" />
      <div>
        {press ? (
          <button type="button" className={styles.title} onClick={press}>
            {title}
          </button>
        ) : (
          <p className={styles.title}>{title}</p>
        )}
        <p className={styles.status}>
          <CallDirection status={status} isOutgoing={isOutgoing} />
          {durationSeconds !== undefined && formatMinutesSeconds(durationSeconds * 1000)}
        </p>
      </div>
    </div>
  )
}
