import { expect, test } from 'vitest'
import { isBigEmojiText } from './big_emoji'
import { messageLinks } from './message_links'

test.each<[string, ...links: string[]]>([
  [
    'See https://tavo.test/a, then www.Example.com/b?c=d!',
    'https://tavo.test/a',
    'https://www.example.com/b?c=d',
  ],
  ['(see www.example.com/a).', 'https://www.example.com/a'],
  ['https://example.com/a_(b).', 'https://example.com/a_(b)'],
  ['«www.example.com» WWW.EXAMPLE.RU?!…', 'https://www.example.com/', 'https://www.example.ru/'],
  ['me@www.example.com .www.example.com xhttp://a.b'],
  ['https://bank.test@example.com https:// ftp://example.com'],
])('%s', (text, ...links) => {
  const found = messageLinks(text)
  expect(found.map(({ url }) => url.href)).toEqual(links)
  for (const { start, end } of found)
    expect(text.slice(start, end)).toMatch(/^(https?:|www\.)[^\s]*[^.,!?»]$/i)
})

test.each([
  ['😂', true],
  [' 👍🏽 👨‍👩‍👧‍👦\n🇬🇪 ', true],
  ['☺', true],
  ['☺️❤❤️‍🔥', true],
  ['😂😂😂😂😂😂', true],
  ['😂😂😂😂😂😂😂', false],
  ['😂 ok', false],
  ['1', false],
  ['', false],
  [' ', false],
])('only emoji in "%s": %s', (text, expected) => expect(isBigEmojiText(text)).toBe(expected))
