/*
 * Checks `takeText` with a table of edits, without a DOM. Each row gives the text before, the text
 * as typed, the limit and the expected result.
 */
import { expect, test } from 'vitest'
import { takeText } from './take_text'

/** The caret stands at the stroke. */
test.each([
  ['what fits stays', 'abc', 'abcd|', 5, 'abcd|'],
  ['of what is too much, the new letters stay away', 'abcde', 'abXYcde|', 5, 'abXYc|'],
  ['… also those in the middle', 'abcde', 'abXY|cde', 5, 'ab|cde'],
  ['an emoji is one letter', '👩‍👩‍👧👩‍👩‍👧', '👩‍👩‍👧👩‍👩‍👧👩‍👩‍👧|', 3, '👩‍👩‍👧👩‍👩‍👧👩‍👩‍👧|'],
  ['words that came back are longer, and only become less', 'abcdefgh', 'abcdefg|', 5, 'abcdefg|'],
  ['… in the middle, too', 'abcdefgh', 'ab|defgh', 5, 'ab|defgh'],
  ['… and take nothing new', 'abcdefgh', 'abcX|defgh', 5, 'abc|defgh'],
  ['… but something else in the place of what goes', 'abcdefgh', 'aXY|efgh', 5, 'aXY|efgh'],
  ['once they are short enough, the limit holds again', 'abcde', 'abcdeX|', 5, 'abcde|'],
])('%s', (_, before, typed, longest, held) => {
  const caret = typed.indexOf('|')
  // Stands in for an input with just the members that `takeText` uses.
  const field = {
    value: typed.replace('|', ''),
    selectionEnd: caret,
    setSelectionRange: (_: number, end: number) => void (field.selectionEnd = end),
  }
  // For `abXY|cde` and a limit of 5, the three letters behind the caret stay, which leaves room
  // for two before it: `ab|cde`.
  const text = takeText(field as HTMLInputElement, before, longest)
  expect(text).toBe(field.value)
  // Putting the stroke back in checks text and caret together.
  expect(`${text.slice(0, field.selectionEnd)}|${text.slice(field.selectionEnd)}`).toBe(held)
})
