import { expect, test } from 'vitest'
import { firstReels, reelsAfter } from './reels'

test.each<
  [what: string, first: string, start: string | undefined, current: string, then: string, shown: string]
>([
  ['new ones come at the end', 'a b c', undefined, 'b', 'n a b c', 'a [b] c n'],
  ['the next one takes the place of one that is gone', 'a b c', undefined, 'b', 'a c', 'a [c]'],
  ['the last one gives way to the one before', 'a b c', undefined, 'c', 'a b', 'a [b]'],
  ['one opened from the middle stays there', 'a b c', 'b', 'b', 'a b c d', 'a [b] c d'],
  ['one that the list lacks comes first, and keeps its place', 'a b', 'x', 'x', 'a x b', '[x] a b'],
  ['one that the list never has stays all the same', 'a b', 'x', 'a', 'b c', 'x [b] c'],
  ['nothing is left', 'a', undefined, 'a', '', ''],
])('%s', (_, first, start, current, then, shown) => {
  const list = (text: string) => text.split(' ').filter(Boolean)
  const reels = reelsAfter({ ...firstReels(list(first), start), current }, list(then))
  expect(reels.ids.map(id => (id === reels.current ? `[${id}]` : id)).join(' ')).toBe(shown)
})
