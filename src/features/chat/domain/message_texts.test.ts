/*
 * Checks link finding and the emoji-only rule with tables of texts. A link row holds a text
 * followed by the addresses expected from it, in order; a row with the text alone expects none. An
 * emoji row pairs a text with the expected answer.
 */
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
  [
    'https://президент.рф:8080/указы',
    'https://xn--d1abbgf6aiiy.xn--p1ai:8080/%D1%83%D0%BA%D0%B0%D0%B7%D1%8B',
  ],
  [
    'www.президент.рф http://my_site.example.com',
    'https://www.xn--d1abbgf6aiiy.xn--p1ai/',
    'http://my_site.example.com/',
  ],
  // None of these leads where it seems to.
  ['https://tavo.test∕login.evil.example https://tavo.test／login.evil.example'],
  [
    'https://t\u0430vo.test www.t\u0430vo.test https://тауо.test https://tav\u1ecd.test https://tavo\u0323.test',
  ],
  [
    'https://evil.example/\u202etset.ovat//:sptth https://\u200ftavo.evil.example https://tavo%2etest.evil.example',
  ],
])('%s', (text, ...links) => {
  // `href` is the normalized form: the host comes in lower case and in Punycode, and a bare host
  // gains a final slash.
  const found = messageLinks(text)
  expect(found.map(({ url }) => url.href)).toEqual(links)
  for (const { start, end } of found)
    expect(text.slice(start, end)).toMatch(/^(https?:|www\.)[^\s]*[^.,!?»]$/i)
})

// Six signs pass and seven don't; a family joined from several emoji counts as one sign.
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
