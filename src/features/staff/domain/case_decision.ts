import { type Json, type JsonObject, present } from '@/core/json'
import { apiName } from '@/core/network/api_enum'
import { type ReportReason, reportReasons } from '@/features/moderation/domain/report_reason'
import { type SanctionType, sanctionTypes } from '@/features/moderation/domain/sanction'

/** A sanction as staff ask for it. */
export interface SanctionDraft {
  readonly type: SanctionType
  /** The member will read it. */
  readonly reason: string
  /** Absent: without an end. */
  readonly days?: number
}

export const writeSanctionDraft = ({ type, ...draft }: SanctionDraft): JsonObject => ({
  type: apiName(type),
  ...draft,
})

export const readSanctionDraft = (json: Json): SanctionDraft =>
  present({
    type: json.enum('type', sanctionTypes),
    reason: json.text('reason'),
    days: json.optional.integer('days'),
  })

/** What staff have decided about a case. The note is for them alone. */
export type CaseDecision =
  | {
      readonly decision: 'violation'
      readonly reason: ReportReason
      readonly removeContent: boolean
      readonly strike: boolean
      readonly sanction?: SanctionDraft
      readonly note?: string
    }
  | { readonly decision: 'dismiss'; readonly note?: string }

export const writeCaseDecision = (made: CaseDecision): JsonObject =>
  made.decision === 'dismiss'
    ? { ...made, decision: 'DISMISS' }
    : present({
        ...made,
        decision: 'VIOLATION',
        reason: apiName(made.reason),
        sanction: made.sanction && writeSanctionDraft(made.sanction),
      })

/** Reads a decision as it is sent, for one that is kept on the phone. */
export function readCaseDecision(json: Json): CaseDecision {
  const note = json.optional.text('note')
  const decision = json.enum('decision', ['violation', 'dismiss'])
  if (decision === 'dismiss') return present({ decision, note })
  return present({
    decision,
    reason: json.enum('reason', reportReasons),
    removeContent: json.boolean('removeContent'),
    strike: json.boolean('strike'),
    sanction: json.optional.object('sanction', readSanctionDraft),
    note,
  })
}
