/*
 * Tests which links yield an invitation code: the origin must match, port included, and exactly
 * one segment must follow the base path, which is compared with its case.
 */
import { expect, test } from 'vitest'
import { inviteCodeFromLink } from './invitation_link'

test.each([
  ['https://tavo.test/i/CODE1234?from=mail#top', 'CODE1234'],
  ['https://tavo.test//i/ab%20cd/', 'ab cd'],
  ['https://tavo.test/i/CODE1234/extra', undefined],
  ['https://tavo.test/CODE1234', undefined],
  ['https://tavo.test/I/CODE1234', undefined],
  ['https://tavo.test/i/%zz', undefined],
  ['https://tavo.test:8443/i/CODE1234', undefined],
  ['http://tavo.test/i/CODE1234', undefined],
  ['https://elsewhere.test/i/CODE1234', undefined],
])('%s carries %s', (link, code) => {
  // A slash at the end of the base must make no difference.
  for (const base of ['https://tavo.test/i', 'https://tavo.test/i/'])
    expect(inviteCodeFromLink({ linkBase: new URL(base) }, new URL(link))).toBe(code)
})
