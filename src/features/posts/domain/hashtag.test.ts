/*
 * Checks `hashtagFromInput` with a limit of 20 code points: what it trims, strips of one "#" and
 * composes, and what it turns down as undefined.
 */
import { expect, test } from 'vitest'
import { hashtagFromInput } from './hashtag'

test.each([
  [' #Cafe\u0301 ', 'Café'],
  ['# новый_год_2027', 'новый_год_2027'],
  ['a'.repeat(20), 'a'.repeat(20)],
  // Beyond the first plane, a letter is two units.
  ['𐐀'.repeat(20), '𐐀'.repeat(20)],
  ['a'.repeat(21), undefined],
  ['#', undefined],
  ['##cats', undefined],
  ['two-words', undefined],
  ['two words', undefined],
  ['🔥', undefined],
])('"%s" names %s', (text, tag) => expect(hashtagFromInput(text, 20)).toBe(tag))
