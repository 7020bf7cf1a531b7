/*
 * Checks sanctionFrom against a table of fields, each tried with the limits of a moderator and of
 * an admin, and checks that fieldsOf reverses it.
 */
import { expect, test } from 'vitest'
import { emptySanction, fieldsOf, type SanctionFields, sanctionFrom } from './sanction_rules'

const moderator = { reasonMin: 3, reasonMax: 300, mostDays: 30, mayBePermanent: false }
const admin = { ...moderator, mostDays: 365, mayBePermanent: true }

// Each row overrides a valid ban of 7 days. Undefined means that no draft may result; the emoji
// row has just two visible letters, below the minimum of 3.
test.each<[string, Partial<SanctionFields>, moderators: object | undefined, admins: object | undefined]>([
  ['none is chosen', { type: undefined }, undefined, undefined],
  ['a reason too short', { reason: ' 👩‍👩‍👧‍👧👍🏽 ' }, undefined, undefined],
  ['the shortest reason', { reason: ' No! ' }, { reason: 'No!', days: 7 }, { reason: 'No!', days: 7 }],
  ['a warning, whatever its days', { type: 'warning', days: '' }, { type: 'warning' }, { type: 'warning' }],
  ['no day', { days: '0' }, undefined, undefined],
  ['seven days', { days: '007' }, { days: 7 }, { days: 7 }],
  ['half a year', { days: '180' }, undefined, { days: 180 }],
  ['more than a year', { days: '366' }, undefined, undefined],
  ['no end', { days: '' }, undefined, { type: 'ban' }],
])('%s', (_, fields, moderators, admins) => {
  for (const [rules, expected] of [
    [moderator, moderators],
    [admin, admins],
  ] as const) {
    const draft = sanctionFrom({ ...emptySanction, type: 'ban', reason: 'Rules', ...fields }, rules)
    if (!expected) expect(draft).toBeUndefined()
    else {
      expect(draft).toMatchObject(expected)
      // toMatchObject ignores extra properties, so a stray `days` on a warning or an endless ban
      // would go unnoticed without this line.
      expect('days' in draft!).toBe('days' in expected)
      // A sanction that was refused stands in the form as it was.
      expect(sanctionFrom(fieldsOf(draft!), rules)).toEqual(draft)
    }
  }
})
