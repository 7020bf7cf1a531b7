/*
 * Checks how mentions are found in a text, at the cursor and when one is put in, with the cursor
 * written as a bar.
 */
import { expect, test } from 'vitest'
import { findMentionAt, findMentions, insertMention } from './live_mentions'

/** "|" is the cursor. */
const at = (marked: string) => {
  // The bar's index is still right after its removal, since only what follows it moves.
  const start = marked.indexOf('|')
  return { text: marked.replace('|', ''), start, end: start }
}

test.each([
  ['hi @an|', 'an'],
  ['@an|na', 'an'],
  ['hi @|', ''],
  ['@|anna', ''],
  ['|@anna', undefined],
  ['me@an|', undefined],
  ['@Анн|а', undefined],
  ['@anna |', undefined],
])('while writing %s', (marked, query) => {
  const { text, start } = at(marked)
  expect(findMentionAt(text, start)?.query).toBe(query)
})

test.each([
  ['@ and @bob.', ['bob.']],
  ['@anna, (@tom) me@tavo.test @@x @annaя', ['anna', 'tom']],
])('finds the names in %s', (text, names) => {
  expect(findMentions(text).map(each => each.query)).toEqual(names)
})

// A space that is already there is stepped over, not doubled, and a comma needs none before it.
test.each([
  ['hello @an|', 'hello @anna |'],
  ['hello|', 'hello @anna |'],
  ['hi,|there', 'hi, @anna |there'],
  ['@an|,', '@anna|,'],
  ['so @an| and', 'so @anna |and'],
  ['|', '@anna |'],
])('puts a name into %s', (marked, expected) => {
  const { text, start } = insertMention(at(marked), 'anna')
  expect(`${text.slice(0, start)}|${text.slice(start)}`).toBe(expected)
})
