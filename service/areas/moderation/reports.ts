/** What can be reported. */
export const targetTypes = [
  'USER',
  'MESSAGE',
  'STORY',
  'STORY_HIGHLIGHT',
  'LIVE_STREAM',
  'LIVE_CHAT_MESSAGE',
  'POST',
  'COMMENT',
] as const
export type TargetType = (typeof targetTypes)[number]

/** Why, with the weight that it gives a case among the others. */
const weights = {
  SPAM: 1,
  HARASSMENT: 1,
  HATE: 2,
  VIOLENCE: 2,
  NUDITY: 2,
  CHILD_SAFETY: 3,
  SELF_HARM: 2,
  SCAM: 1,
  ILLEGAL: 2,
  IMPERSONATION: 1,
  OTHER: 1,
} as const
export type Reason = keyof typeof weights
export const reasons = Object.keys(weights) as Reason[]

export interface Report {
  /** null: the service itself has noticed it. */
  readonly reporterId: string | null
  readonly reason: Reason
  readonly details: string | null
  readonly createdAt: number
}

/** A second report of the same thing by the same member adds to the first. */
export function withEarlier(report: Report, earlier: Report | undefined): Report {
  if (!earlier) return report
  const { details } = report
  const words = earlier.details?.includes(details ?? '') ? [earlier.details] : [earlier.details, details]
  return {
    ...report,
    reason: topReason([report, earlier]),
    details: words.filter(each => each !== null).join('\n\n') || null,
  }
}

/** The gravest of all reasons given, and of several such the one that most have given. */
export function topReason(reports: readonly Report[]): Reason {
  const count = (reason: Reason) => reports.filter(each => each.reason === reason).length
  const given = reports.map(each => each.reason)
  return given.sort((a, b) => weights[b] - weights[a] || count(b) - count(a))[0]!
}

export const priorityOf = (reports: readonly Report[]) => weights[topReason(reports)] * 1000 + reports.length
