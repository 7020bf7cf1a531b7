import { type Json, present } from '@/core/json'
import type { AudioAttachment } from '@/features/media/domain/audio_attachment'
import { readMedia, type VisualMedia } from '@/features/media/domain/visual_media'
import { type ReportReason, reportReasons } from '@/features/moderation/domain/report_reason'
import { type ReportTarget, reportTargets } from '@/features/moderation/domain/report_target'
import { readSanction, type Sanction } from '@/features/moderation/domain/sanction'
import { type ReportedContent, readReportedContent } from './reported_content'
import { readStaffUser, type StaffUser } from './staff_user'

/** `actioned`: it was a violation. */
export const caseStatuses = ['open', 'actioned', 'dismissed'] as const
export type CaseStatus = (typeof caseStatuses)[number]

/** Everything that was reported about one thing, until somebody has decided. */
export interface CaseSummary {
  readonly id: string
  readonly targetType: ReportTarget
  readonly targetId: string
  readonly status: CaseStatus
  readonly priority: number
  readonly reportsCount: number
  readonly topReason: ReportReason
  /** The service has hidden the content by itself. */
  readonly autoHidden: boolean
  readonly createdAt: Date
  /** Whose content it is. Absent when the account is gone. */
  readonly targetUser?: StaffUser
  /** Who of the staff works on it. */
  readonly assigneeId?: string
}

export const readCaseSummary = (json: Json): CaseSummary =>
  present({
    id: json.text('id'),
    targetType: json.enum('targetType', reportTargets),
    targetId: json.text('targetId'),
    status: json.enum('status', caseStatuses),
    priority: json.integer('priority'),
    reportsCount: json.integer('reportsCount'),
    topReason: json.enum('topReason', reportReasons),
    autoHidden: json.boolean('autoHidden'),
    createdAt: json.time('createdAt'),
    targetUser: json.optional.object('targetUser', readStaffUser),
    assigneeId: json.optional.text('assigneeId'),
  })

/** A case with all that staff need to decide it. */
export interface CaseDetails extends CaseSummary {
  readonly content: ReportedContent
  readonly media: readonly (VisualMedia | AudioAttachment)[]
  /** There may be fewer reports here than `reportsCount` says. */
  readonly reports: readonly CaseReport[]
  readonly targetStrikes: number
  readonly targetSanctions: readonly Sanction[]
  /** Whether the decision is for the member of the staff who asks. */
  readonly canDecide: boolean
  readonly resolution?: string
  readonly resolvedAt?: Date
}

export function readCaseDetails(json: Json): CaseDetails {
  const summary = readCaseSummary(json)
  return present({
    ...summary,
    content: json.object('snapshot', readReportedContent[summary.targetType]),
    media: json.wholeList('media', readMedia),
    reports: json.list('reports', readCaseReport),
    targetStrikes: json.integer('targetStrikes'),
    targetSanctions: json.wholeList('targetSanctions', readSanction),
    canDecide: json.boolean('canDecide'),
    resolution: json.optional.text('resolution'),
    resolvedAt: json.optional.time('resolvedAt'),
  })
}

export interface CaseReport {
  readonly reason: ReportReason
  /** The service has reported it by itself. */
  readonly automatic: boolean
  readonly createdAt: Date
  readonly details?: string
  readonly reporter?: StaffUser
}

const readCaseReport = (json: Json): CaseReport =>
  present({
    reason: json.enum('reason', reportReasons),
    automatic: json.raw.source === 'AUTOMOD',
    createdAt: json.time('createdAt'),
    details: json.optional.text('details'),
    reporter: json.optional.object('reporter', readStaffUser),
  })
