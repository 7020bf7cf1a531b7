/*
 * Checks `initialsOf` with stray spaces, Cyrillic, a blank name, a joined emoji and a combining
 * accent.
 */
import { expect, test } from 'vitest'
import { initialsOf } from './initials'

test.each([
  ['Mira Holm', 'MH'],
  ['  анна\tмария  петрова ', 'АМ'],
  ['mira', 'M'],
  ['   ', ''],
  ['👩‍🚀stella e\u0301lan', '👩‍🚀E\u0301'],
])('%o gives %o', (name, initials) => expect(initialsOf(name)).toBe(initials))
