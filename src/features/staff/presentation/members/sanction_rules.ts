import { myPermissionsProvider } from '@/core/auth/permissions'
import { present } from '@/core/json'
import { countLetters } from '@/core/letters'
import { moderationLimitsProvider } from '@/features/moderation/domain/moderation_limits'
import type { SanctionType } from '@/features/moderation/domain/sanction'
import { provider } from '@/platform/container/container'
import type { SanctionDraft } from '../../domain/case_decision'

interface SanctionRules {
  readonly reasonMin: number
  readonly reasonMax: number
  readonly mostDays: number
  /** Whether a sanction may have no end. */
  readonly mayBePermanent: boolean
}

/** What sanctions the signed-in member of the staff may give. */
export const sanctionRulesProvider = provider('sanctionRules', (ref): SanctionRules => {
  const limits = ref.watch(moderationLimitsProvider)
  const mayBePermanent = ref.watch(myPermissionsProvider).has('sanctionsPermanent')
  return {
    reasonMin: limits.sanctionReasonMin,
    reasonMax: limits.sanctionReasonMax,
    mostDays: mayBePermanent ? limits.maxSanctionDays : limits.maxTemporaryDays,
    mayBePermanent,
  }
})

/** What stands in the form of a sanction. */
export interface SanctionFields {
  /** Absent when no sanction is given. */
  readonly type?: SanctionType | undefined
  readonly days: string
  readonly reason: string
}

export const emptySanction: SanctionFields = { days: '7', reason: '' }

export const fieldsOf = ({ type, reason, days }: SanctionDraft): SanctionFields => ({
  type,
  reason,
  // A warning has no days: if another type is chosen instead, it would have no end.
  days: type === 'warning' ? emptySanction.days : String(days ?? ''),
})

/** The sanction that the fields ask for. Undefined when it is incomplete, or may not be given. */
export function sanctionFrom(fields: SanctionFields, rules: SanctionRules): SanctionDraft | undefined {
  const { type } = fields
  const reason = fields.reason.trim()
  if (type === undefined || countLetters(reason) < rules.reasonMin) return undefined
  const isForGood = type === 'warning' || (fields.days.trim() === '' && rules.mayBePermanent)
  const days = isForGood ? undefined : Number(fields.days)
  if (days !== undefined && !(Number.isInteger(days) && days > 0 && days <= rules.mostDays)) return undefined
  return present({ type, reason, days })
}
