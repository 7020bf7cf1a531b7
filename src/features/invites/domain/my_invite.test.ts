/*
 * Checks the rule that ties an invitation to free places, and how codes are split.
 */
import { expect, test } from 'vitest'
import { Json } from '@/core/json'
import { formatInviteCode, readMyInvite } from './my_invite'

test('no invitation means that everybody has come, and nothing else does', () => {
  // A null `max` means no limit, so an invitation is always due.
  const read = (joined: number, max: number | null) => readMyInvite(Json.of({ joined, max, invite: null }))
  expect(read(3, 3)).toEqual({ joined: 3, max: 3 })
  expect(() => read(2, 3)).toThrow('No invitation')
  expect(() => read(0, null)).toThrow('No invitation')
})

test.each([
  ['TAVOGOLD', 'TAVO-GOLD'],
  ['ABCDEFG', 'ABC-DEFG'],
])('the code %s is shown as %s', (code, shown) => {
  // Seven letters split after floor(3.5) = 3.
  expect(formatInviteCode(code)).toBe(shown)
})
