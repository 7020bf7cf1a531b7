/*
 * Tests how a birth date is typed, read and turned into an age. `press` plays the keyboard by
 * feeding each result of `typeDate` into the next call, so the separators that come by themselves
 * are part of what "<" has to delete.
 */
import { expect, test } from 'vitest'
import { ageOn, readDate, typeDate } from './birth_date'

/** Presses one key after the other at the end of the field; "<" takes the last character back. */
const press = (keys: string, separator: string) =>
  [...keys].reduce((text, key) => typeDate(text, key === '<' ? text.slice(0, -1) : text + key, separator), '')

// After "251" the field shows "25.1", hence four deletions to empty it. With "/", a first number
// up to 12 is the month, so 12/25 and 25/12 mean the same day.
test.each([
  ['25121990', '.', '25.12.1990', '1990-12-25'],
  ['12251990', '/', '12/25/1990', '1990-12-25'],
  ['25121990', '/', '25/12/1990', '1990-12-25'],
  ['5.3.1990', '.', '05.03.1990', '1990-03-05'],
  ['251<<<<05111990', '.', '05.11.1990', '1990-11-05'],
  ['29022004', '.', '29.02.2004', '2004-02-29'],
  ['29022003', '.', '29.02.2003', undefined],
  ['01011899', '.', '01.01.1899', undefined],
  ['251219', '.', '25.12.19', undefined],
])('%s typed with "%s" shows %s and means %s', (keys, separator, shown, day) => {
  const text = press(keys, separator)
  expect([text, readDate(text)]).toEqual([shown, day])
})

test('what is corrected in the middle stays as it was written', () => {
  // The new text is shorter than the old one, so the month is not padded; `readDate` adds the
  // missing zero.
  expect(typeDate('25.12.1990', '25.1.1990', '.')).toBe('25.1.1990')
  expect(readDate('25.1.1990')).toBe('1990-01-25')
})

test.each([
  ['2022-02-28', '2004-02-29', 17],
  ['2022-03-01', '2004-02-29', 18],
  ['2024-03-09', '2006-03-10', 17],
  ['2024-03-10', '2006-03-10', 18],
])('on %s, who was born on %s is %i', (today, birthDate, age) => {
  expect(ageOn(today, birthDate)).toBe(age)
})
