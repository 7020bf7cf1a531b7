import { FormatError, type Json, present } from '@/core/json'
import { readSanctionReason, type SanctionReason } from '@/core/moderation/sanction_reason'
import { type ReportTarget, reportTargets } from '@/features/moderation/domain/report_target'

const contentKinds = ['contentHidden', 'contentRestored'] as const
const streamKinds = [
  'liveWarning',
  'liveMute',
  'liveUnmute',
  'liveBan',
  'liveUnban',
  'liveModeratorGranted',
  'liveModeratorRevoked',
  'liveStopped',
] as const
/** Notices that a member sees in the stream itself, if they are there. */
export const kindsToldInStreams = [
  'liveWarning',
  'liveMute',
  'liveUnmute',
  'liveBan',
  'liveModeratorGranted',
  'liveModeratorRevoked',
] as const
/** Notices of which a dialog tells in the open app. */
export const newSanctionKinds = [
  'sanctionWarning',
  'sanctionMute',
  'sanctionStreamBan',
  'sanctionBan',
] as const
const sanctionKinds = [...newSanctionKinds, 'sanctionRevoked'] as const
const verificationKinds = ['verifiedGranted', 'verifiedRevoked'] as const

export const systemNoticeKinds = [
  ...contentKinds,
  ...streamKinds,
  ...sanctionKinds,
  ...verificationKinds,
] as const

export type SystemNoticeKind = (typeof systemNoticeKinds)[number]

/** What the moderators decided about a member, or what is theirs. */
export interface SystemNotice {
  readonly kind: SystemNoticeKind
  /** The words of whoever decided about a stream. */
  readonly note?: string
  /** The measure has no end when absent. */
  readonly until?: Date
  readonly reason?: SanctionReason
  readonly target?: ReportTarget
}

const isOneOf = <T extends string>(kinds: readonly T[], kind: string): kind is T => kinds.includes(kind as T)

export function readSystemNotice(json: Json): SystemNotice {
  const kind = json.enum('kind', systemNoticeKinds)
  if (isOneOf(contentKinds, kind)) {
    const target = json.enum('targetType', reportTargets)
    json.text('targetId')
    return { kind, target }
  }
  if (isOneOf(verificationKinds, kind)) return { kind }
  if (isOneOf(sanctionKinds, kind))
    return present({ kind, reason: json.object('reason', readSanctionReason), until: readUntil(json) })
  required(json, 'streamId')
  return present({ kind, note: required(json, 'note'), until: readUntil(json) })
}

/** For fields that the service always sends, if only as null. */
function required(json: Json, key: string): string | undefined {
  if (!json.keys.includes(key)) throw new FormatError(`Missing notice field: ${key}`)
  return json.optional.text(key)
}

function readUntil(json: Json): Date | undefined {
  required(json, 'until')
  return json.optional.time('until')
}
