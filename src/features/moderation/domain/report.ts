import { type Json, present } from '@/core/json'
import { apiName } from '@/core/network/api_enum'
import { type ReportReason, reportReasons } from './report_reason'
import { type ReportTarget, reportTargets } from './report_target'

/** The thing that a member reports. */
export interface Reported {
  readonly target: ReportTarget
  readonly id: string
  /** The conversation of a message, or the post of a comment: without it the service does not find them. */
  readonly contextId?: string | undefined
}

export interface Report extends Reported {
  readonly reason: ReportReason
  /** In the member's own words, when it is something else. */
  readonly details?: string | undefined
}

export const readReported = (json: Json): Reported =>
  present({
    target: json.enum('targetType', reportTargets),
    id: json.text('targetId'),
    contextId: json.optional.text('contextId'),
  })

export const readReport = (json: Json): Report =>
  present({
    ...readReported(json),
    reason: json.enum('reason', reportReasons),
    details: json.optional.text('details'),
  })

export const writeReported = ({ target, id, contextId }: Reported) =>
  present({ targetType: apiName(target), targetId: id, contextId })

export const writeReport = ({ reason, details, ...reported }: Report) =>
  present({ ...writeReported(reported), reason: apiName(reason), details })
