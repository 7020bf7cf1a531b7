/*
 * Draws a call record as the content of a message: an icon for its kind, a title, and a line with
 * the outcome and the duration. Title and missed mark depend on the record together with the side
 * that looks at it.
 */
import { Phone, PhoneIncoming, PhoneMissed, PhoneOutgoing, Video } from 'lucide-react'
import { useLocalizations } from '@/core/l10n/react'
import { formatMinutesSeconds } from '@/core/l10n/time_formats'
import { type CallRecord, callRecordTitle, isMissedCall } from '@/features/calls/domain/call_record'
import styles from './call_content.module.css'

/** What was a call. `isOutgoing`: made by who looks at it. */
export function CallContent({ record, isOutgoing }: { record: CallRecord; isOutgoing: boolean }) {
  const l10n = useLocalizations()
  // Only an undefined duration is left out, so 0 is still shown. The formatter is given
  // milliseconds: 75 seconds go in as 75000.
  const { kind, status, durationSeconds } = record
  const Kind = kind === 'video' ? Video : Phone
  const wasAnswered = status === 'active' || status === 'ended'
  // Direction shows only on an answered call; any other status gets the missed icon on both sides.
  const Status = !wasAnswered ? PhoneMissed : isOutgoing ? PhoneOutgoing : PhoneIncoming
  return (
    <div className={styles.call} data-missed={isMissedCall(record, isOutgoing) || undefined}>
      <Kind size={20} aria-hidden="true" />
      <div>
        <p className={styles.title}>{callRecordTitle(l10n, record, isOutgoing)}</p>
        <p className={styles.status}>
          <Status size={14} aria-hidden="true" />
          {durationSeconds !== undefined && formatMinutesSeconds(durationSeconds * 1000)}
        </p>
      </div>
    </div>
  )
}
