import { expect, test } from 'vitest'
import { countLetters, isLonger, shorten } from './letters'

// Flags, families and heaped-up signs, so that every cut falls into one of them sooner or later.
const samples = ['🇩🇪', '👨‍👩‍👧‍👦', 'é', 'e\u0301', '\r\n', '👍🏽', 'क्षि', `a${'\u0301'.repeat(1300)}`, 'z']

test.each([1, 2, 3, 5, 7])('a long text is counted in pieces as in one, beginning with %i units', shift => {
  const text = 'x'.repeat(shift) + '👩‍👩‍👧'.repeat(200) + samples.join('').repeat(40)
  const whole = Array.from(new Intl.Segmenter().segment(text), ({ segment }) => segment)
  expect(countLetters(text)).toBe(whole.length)
  for (const longest of [0, 1, 77, whole.length - 1, whole.length]) {
    expect(shorten(text, longest)).toBe(whole.slice(0, longest).join(''))
    expect(isLonger(text, longest)).toBe(whole.length > longest)
  }
})
