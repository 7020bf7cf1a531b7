/*
 * Checks that a member's summary survives being written and read again, and that a value the
 * reader doesn't know makes it throw.
 */
import { expect, test } from 'vitest'
import { Json } from '@/core/json'
import { UnknownApiValue } from '@/core/network/api_enum'
import { readUserSummary, writeUserSummary } from './user_summary'

const plain = { id: 'u1', displayName: 'Анна', isVerified: false, hasTavoPlus: false }
const golden = {
  ...plain,
  username: 'anna',
  avatarUrl: '/a.jpg',
  avatarFrame: 'GOLD',
  commentHighlight: 'AURORA',
}
const read = (json: unknown) => readUserSummary(Json.of(json))

test('what is kept reads as what came', () => {
  // A null in an optional field reads like a missing one.
  expect(read({ ...plain, username: null, avatarUrl: null })).toEqual(plain)
  expect(read(golden)).toMatchObject({
    avatar: { url: '/a.jpg' },
    avatarFrame: 'gold',
    commentHighlight: 'aurora',
  })
  for (const user of [plain, golden]) expect(read(writeUserSummary(read(user)))).toEqual(read(user))
})

test('a colour of a later version lets a list leave the member out', () => {
  // The record spells colours in capitals, as 'AURORA' in `golden`, so the small letters here
  // stand for an unknown name.
  expect(() => read({ ...plain, avatarFrame: 'aurora' })).toThrow(UnknownApiValue)
  expect(() => read({ ...plain, isVerified: 'yes' })).toThrow('isVerified: expected true or false')
})
