/*
 * Turns the service's JSON for a sanction into a typed reason, and that into text in the member's
 * language. Both readers share one check: `findSanctionReason` returns undefined for what it
 * cannot read, where `readSanctionReason` throws.
 */
import { isJsonObject, type Json } from '../json'
import { countedRefusals } from '../l10n/counted_refusals'
import type { AppLocalizations } from '../l10n/localizations'
import { texts } from '../l10n/texts'
import { UnknownApiValue } from '../network/api_enum'

/** Why a member was sanctioned. */
export type SanctionReason =
  | { readonly kind: 'staff'; readonly text: string }
  | { readonly kind: 'strikes'; readonly strikes: number; readonly windowDays: number }
  | { readonly kind: 'childSafety' }

export function readSanctionReason(json: Json): SanctionReason {
  const reason = findSanctionReason(json.raw)
  if (!reason) throw new UnknownApiValue('SanctionReason', json.raw.kind)
  return reason
}

/** Undefined for a reason that this version cannot read. */
export function findSanctionReason(value: unknown): SanctionReason | undefined {
  if (!isJsonObject(value)) return undefined
  const { kind, text, strikes, windowDays } = value
  if (kind === 'staff' && typeof text === 'string') return { kind, text }
  // Both numbers must be whole, since the text may name both: "3" as a string or 1.5 makes the
  // whole reason unreadable.
  if (kind === 'strikes' && isWhole(strikes) && isWhole(windowDays)) return { kind, strikes, windowDays }
  // Only `kind` is copied: other fields, such as a note, don't get any further.
  return kind === 'childSafety' ? { kind } : undefined
}

const isWhole = (value: unknown): value is number => Number.isSafeInteger(value)

export function sanctionReasonText(l10n: AppLocalizations, reason: SanctionReason): string {
  const { childSafety, brokenRules, repeatedViolations } = l10n.of(reasonTexts)
  if (reason.kind === 'staff') return reason.text
  if (reason.kind === 'childSafety') return childSafety
  // A single strike is no repetition, so its count and window stay unsaid; 3 strikes in 30 days
  // give "Repeated violations: 3 in 30 days".
  return reason.strikes === 1 ? brokenRules : repeatedViolations(reason.strikes, reason.windowDays)
}

const reasonTexts = texts({
  en: {
    childSafety: 'Child sexual abuse material',
    brokenRules: 'Breaking the rules',
    // `withinDays` brings its own preposition and the right form of the noun: "in 1 day", "in 30
    // days".
    repeatedViolations: (strikes: number, days: number) =>
      `Repeated violations: ${strikes} ${countedRefusals.en.withinDays(days)}`,
  },
  ru: {
    childSafety: 'Материалы сексуального характера с участием детей',
    brokenRules: 'Нарушение правил',
    repeatedViolations: (strikes, days) =>
      `Повторные нарушения: ${strikes} ${countedRefusals.ru.withinDays(days)}`,
  },
})
