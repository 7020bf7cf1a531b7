/*
 * Describes a sanction and reads it from the service's JSON. The same reader serves the list of
 * pending notices and the realtime event, so both yield the same shape. It fails on a type that is
 * not in the list instead of passing it on.
 */
import { type Json, present } from '@/core/json'
import type { AppLocalizations } from '@/core/l10n/localizations'
import { texts } from '@/core/l10n/texts'
import { readSanctionReason, type SanctionReason } from '@/core/moderation/sanction_reason'

/**
 * The reader matches against these names: "MUTE" from the service becomes 'mute', while an unknown
 * "EXILE" is an error.
 */
export const sanctionTypes = ['warning', 'mute', 'streamBan', 'ban'] as const

export type SanctionType = (typeof sanctionTypes)[number]

/** What the moderators, or the service by itself, have imposed on a member. */
export interface Sanction {
  readonly id: string
  readonly type: SanctionType
  /**
   * An object and not a bare name: its kind decides what else it carries, as in { kind: 'strikes',
   * strikes: 2, windowDays: 90 }.
   */
  readonly reason: SanctionReason
  readonly createdAt: Date
  /** Absent: it has no end. */
  readonly expiresAt?: Date
  readonly revokedAt?: Date
  /** Absent: the service issued it by itself. */
  readonly issuerId?: string
  /** Whether the sanction is in force now. */
  readonly active: boolean
  readonly needsAdminReview: boolean
}

/**
 * Whether the sanction is active is taken from the service, not worked out here from the end or
 * the revocation.
 */
export const readSanction = (json: Json): Sanction =>
  present({
    id: json.text('id'),
    type: json.enum('type', sanctionTypes),
    reason: json.object('reason', readSanctionReason),
    createdAt: json.time('createdAt'),
    expiresAt: json.optional.time('expiresAt'),
    revokedAt: json.optional.time('revokedAt'),
    issuerId: json.optional.text('issuerId'),
    active: json.boolean('active'),
    needsAdminReview: json.boolean('needsAdminReview'),
  })

export const sanctionTypeLabel = (l10n: AppLocalizations, type: SanctionType) => l10n.of(labels)[type]

const labels = texts<Record<SanctionType, string>>({
  en: {
    warning: 'Warning',
    mute: 'No writing or posting',
    streamBan: 'No going live',
    ban: 'Account blocked',
  },
  ru: {
    warning: 'Предупреждение',
    mute: 'Запрет писать и публиковать',
    streamBan: 'Запрет эфиров',
    ban: 'Блокировка',
  },
})
