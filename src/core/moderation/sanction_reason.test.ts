/*
 * Checks reasons from their JSON to the text a member reads, in English and Russian, and that
 * unreadable ones are refused. The staff's own words stay as written in both languages.
 */
import { expect, test } from 'vitest'
import { Json } from '../json'
import { AppLocalizations } from '../l10n/localizations'
import { readSanctionReason, sanctionReasonText } from './sanction_reason'

const said = (reason: object) => {
  const read = readSanctionReason(Json.of(reason))
  return [new AppLocalizations('en'), new AppLocalizations('ru')].map(l10n => sanctionReasonText(l10n, read))
}

test.each([
  [{ kind: 'staff', text: 'Спам' }, 'Спам', 'Спам'],
  [{ kind: 'strikes', strikes: 1, windowDays: 30 }, 'Breaking the rules', 'Нарушение правил'],
  [
    { kind: 'strikes', strikes: 3, windowDays: 30 },
    'Repeated violations: 3 in 30 days',
    'Повторные нарушения: 3 за 30 дней',
  ],
  [
    { kind: 'strikes', strikes: 2, windowDays: 1 },
    'Repeated violations: 2 in 1 day',
    'Повторные нарушения: 2 за 1 день',
  ],
  [
    { kind: 'childSafety', note: 'x' },
    'Child sexual abuse material',
    'Материалы сексуального характера с участием детей',
  ],
])('%o', (reason, ...expected) => expect(said(reason)).toEqual(expected))

// Each lacks something its kind needs, or has no known kind: three strikes without `windowDays`
// are refused as a whole. For `{}` the expected message ends in "undefined".
test.each([{ kind: 'strikes', strikes: 3 }, { kind: 'staff', text: null }, { kind: 'suspended' }, {}])(
  '%o is refused',
  reason => expect(() => said(reason)).toThrow(`Unknown SanctionReason from the API: ${reason.kind}`),
)
