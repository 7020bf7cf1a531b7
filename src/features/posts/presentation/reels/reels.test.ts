/*
 * Checks how a list of reels takes in a newer list while one reel is being watched. Each row
 * builds the first reels, sets the current one, applies the news together with the ids that have
 * left, and compares the outcome as text.
 */
import { expect, test } from 'vitest'
import { firstReels, reelsAfter } from './reels'

/**
 * Lists are written as ids with spaces between them. In `shown`, brackets mark the current reel.
 */
interface Row {
  first: string
  start?: string
  isPlace?: true
  current: string
  news: string
  left?: string
  shown: string
}

// In the second row, `a` goes because the news lacks it, `b` stays because it is being watched,
// and `n` and `m` join after `c`.
test.each<[string, Row]>([
  ['new ones come at the end', { first: 'a b c', current: 'b', news: 'n a b c', shown: 'a [b] c n' }],
  [
    'a list that was chosen anew exchanges all but the one being watched',
    { first: 'a b c', current: 'b', news: 'n c m', shown: '[b] c n m' },
  ],
  [
    'the next one takes the place of one that has left',
    { first: 'a b c', current: 'b', news: 'a c', left: 'b', shown: 'a [c]' },
  ],
  [
    '… also when others before it go as well',
    { first: 'a b c d', current: 'b', news: 'c d', left: 'b', shown: '[c] d' },
  ],
  [
    'the last one gives way to the one before',
    { first: 'a b c', current: 'c', news: 'a b', left: 'c', shown: 'a [b]' },
  ],
  [
    'recommended ones follow the one that was opened',
    { first: 'a b c', start: 'b', current: 'b', news: 'a b c d', shown: '[b] a c d' },
  ],
  [
    "a member's own list opens in its middle",
    { first: 'a b c', start: 'b', isPlace: true, current: 'b', news: 'a b c d', shown: 'a [b] c d' },
  ],
  [
    'one that the list lacks comes first, and keeps its place',
    { first: 'a b', start: 'x', isPlace: true, current: 'x', news: 'a x b', shown: '[x] a b' },
  ],
  [
    'one that the list never has stays all the same',
    { first: 'a b', start: 'x', current: 'b', news: 'b c', shown: 'x [b] c' },
  ],
  ['nothing is left', { first: 'a', current: 'a', news: '', left: 'a', shown: '' }],
])('%s', (_, { first, start, isPlace, current, news, left = '', shown }) => {
  // Splitting an empty text gives one empty string, which the filter drops to make an empty list.
  const list = (text: string) => text.split(' ').filter(Boolean)
  // `current` is set over what firstReels gave, as if the member had scrolled there.
  const reels = reelsAfter(
    { ...firstReels(list(first), start, isPlace), current },
    list(news),
    new Set(list(left)),
  )
  expect(reels.ids.map(id => (id === reels.current ? `[${id}]` : id)).join(' ')).toBe(shown)
})
