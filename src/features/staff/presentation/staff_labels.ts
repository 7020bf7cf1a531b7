/*
 * Turns roles, account states, ends of sanctions and report reasons into what staff see: localized
 * words, or a tone for a reason. The functions are pure, and dates are formatted by the
 * localizations passed in.
 */
import type { AppLocalizations } from '@/core/l10n/localizations'
import { texts } from '@/core/l10n/texts'
import type { ReportReason } from '@/features/moderation/domain/report_reason'
import type { Sanction } from '@/features/moderation/domain/sanction'
import type { StaffRole, StaffUser } from '../domain/staff_user'

const labels = texts({
  en: {
    active: 'active',
    deleted: 'deleted',
    bannedForGood: 'banned for good',
    bannedUntil: (time: string) => `banned until ${time}`,
    lifted: 'lifted',
    noEnd: 'with no end date',
    until: (time: string) => `until ${time}`,
  },
  ru: {
    active: 'активен',
    deleted: 'удалён',
    bannedForGood: 'бан навсегда',
    bannedUntil: time => `бан до ${time}`,
    lifted: 'снята',
    noEnd: 'бессрочно',
    until: time => `до ${time}`,
  },
})

/**
 * The Record type requires a name for each role, so a new role does not compile until it is named
 * here.
 */
const roles = texts<Record<StaffRole, string>>({
  en: { user: 'User', moderator: 'Moderator', admin: 'Admin' },
  ru: { user: 'Пользователь', moderator: 'Модератор', admin: 'Админ' },
})

export const staffRoleLabel = (l10n: AppLocalizations, role: StaffRole) => l10n.of(roles)[role]

export function accountStatusLabel(l10n: AppLocalizations, { status, bannedUntil }: StaffUser): string {
  const t = l10n.of(labels)
  // Every status other than 'banned' is itself a key of the labels, so a new one needs a text
  // there.
  if (status !== 'banned') return t[status]
  return bannedUntil ? t.bannedUntil(l10n.formatDateTime(bannedUntil)) : t.bannedForGood
}

/** When a sanction ends. Empty for a warning, which has no end. */
export function sanctionEndLabel(l10n: AppLocalizations, { type, revokedAt, expiresAt }: Sanction): string {
  const t = l10n.of(labels)
  // Being lifted comes first: a revoked warning reads "lifted" and not empty, and a revoked ban no
  // longer shows its end date.
  if (revokedAt) return t.lifted
  if (type === 'warning') return ''
  return expiresAt ? t.until(l10n.formatDateTime(expiresAt)) : t.noEnd
}

/** A colour of the theme: the graver, the brighter. */
export type Tone = 'muted' | 'accent' | 'red'

const tones: Partial<Record<ReportReason, Tone>> = {
  childSafety: 'red',
  violence: 'accent',
  hate: 'accent',
  nudity: 'accent',
  illegal: 'accent',
  selfHarm: 'accent',
}

/**
 * Reasons without an entry are muted: 'childSafety' gives red, 'scam' gives muted.
 */
export const reasonTone = (reason: ReportReason): Tone => tones[reason] ?? 'muted'
