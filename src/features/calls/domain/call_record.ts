/*
 * Reads what a conversation keeps of a call and finds the title to show for it. The lists of kinds
 * and statuses serve twice: JSON is checked against them, and the types are derived from them. The
 * title depends on the status, the kind and which side the member was on.
 */
import { type Json, present } from '@/core/json'
import type { AppLocalizations } from '@/core/l10n/localizations'
import { texts } from '@/core/l10n/texts'

/**
 * Each kind also needs its own group in `titleTexts`, which is looked up by it.
 */
export const callKinds = ['audio', 'video'] as const
export const callStatuses = ['ringing', 'active', 'ended', 'missed', 'declined', 'cancelled'] as const

export type CallKind = (typeof callKinds)[number]
export type CallStatus = (typeof callStatuses)[number]

/** What a conversation remembers of a call. */
export interface CallRecord {
  readonly callId: string
  readonly kind: CallKind
  readonly status: CallStatus
  readonly callerId: string
  /**
   * Optional in the JSON too, so code that shows it must do without.
   */
  readonly durationSeconds?: number
}

export const readCallRecord = (json: Json): CallRecord =>
  present({
    callId: json.text('callId'),
    kind: json.enum('kind', callKinds),
    status: json.enum('status', callStatuses),
    callerId: json.text('callerId'),
    durationSeconds: json.optional.integer('durationSeconds'),
  })

/** Whether somebody has called the member in vain. */
export const isMissedCall = ({ status }: Pick<CallRecord, 'status'>, outgoing: boolean) =>
  !outgoing && (status === 'missed' || status === 'cancelled')

/** `outgoing`: the member made the call. */
export function callRecordTitle(
  l10n: AppLocalizations,
  { kind, status }: Pick<CallRecord, 'kind' | 'status'>,
  outgoing: boolean,
): string {
  const { noAnswer, missed, ...t } = l10n.of(titleTexts)[kind]
  if (status === 'declined') return t.declined
  // A video call with this status is 'No answer' to the caller and 'Missed video call' to the one
  // who was called.
  if (status === 'missed') return outgoing ? noAnswer : missed
  // Who was called sees no difference between a cancelled call and a missed one, in keeping with
  // `isMissedCall`.
  if (status === 'cancelled') return outgoing ? t.cancelled : missed
  // Left for 'ringing', 'active' and 'ended': the title tells only the direction.
  return outgoing ? t.outgoing : t.incoming
}

const titleTexts = texts({
  en: {
    audio: {
      outgoing: 'Outgoing call',
      incoming: 'Incoming call',
      noAnswer: 'No answer',
      missed: 'Missed call',
      cancelled: 'Cancelled call',
      declined: 'Declined call',
    },
    video: {
      outgoing: 'Outgoing video call',
      incoming: 'Incoming video call',
      noAnswer: 'No answer',
      missed: 'Missed video call',
      cancelled: 'Cancelled video call',
      declined: 'Declined video call',
    },
  },
  ru: {
    audio: {
      outgoing: 'Исходящий звонок',
      incoming: 'Входящий звонок',
      noAnswer: 'Без ответа',
      missed: 'Пропущенный звонок',
      cancelled: 'Отменённый звонок',
      declined: 'Отклонённый звонок',
    },
    video: {
      outgoing: 'Исходящий видеозвонок',
      incoming: 'Входящий видеозвонок',
      noAnswer: 'Без ответа',
      missed: 'Пропущенный видеозвонок',
      cancelled: 'Отменённый видеозвонок',
      declined: 'Отклонённый видеозвонок',
    },
  },
})
