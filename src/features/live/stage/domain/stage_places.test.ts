/*
 * Compares the rows of `stagePlaces` as text: a space parts people, a slash parts rows, so 'H a /
 * b c' is two rows of two.
 */
import { expect, test } from 'vitest'
import { stagePlaces } from './stage_places'

test.each([
  ['', 'me', 'H'],
  ['', 'H', 'H'],
  ['a', 'me', 'H / a'],
  ['a b', 'me', 'H / a b'],
  ['a b c', 'me', 'H a / b c'],
  ['a b', 'H', 'a b / H'],
  ['a b c', 'H', 'a b / c H'],
  ['a me', 'me', 'H a / me'],
  ['a me c', 'me', 'H a / c me'],
  ['a b c d', 'me', 'H / a b c d'],
])('a host with %j as seen by %s', (guests, viewer, expected) => {
  // Splitting '' gives one empty string, which would count as a guest without `filter(Boolean)`.
  const rows = stagePlaces('H', guests.split(' ').filter(Boolean), viewer)
  expect(rows.map(row => row.join(' ')).join(' / ')).toBe(expected)
})
