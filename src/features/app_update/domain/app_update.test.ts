/*
 * Pins down the order of version strings and the phase that a TestFlight release leads to, given
 * the installed build and what the service needs.
 */
import { expect, test } from 'vitest'
import { testFlightUpdate } from './app_update'
import { compareAppVersions } from './app_versions'

// Parts count as numbers, not as text: 0.7.40 against 0.7.333 gives 40 - 333 = -293, of which the
// sign is checked.
test.each([
  ['0.7.333+999', '0.7.333', 0],
  ['0.7.40', '0.7.333', -1],
  ['1.0.0', '0.99.999', 1],
  ['01.2.3', '1.2.3', 0],
])('%s against %s', (a, b, sign) => expect(Math.sign(compareAppVersions(a, b))).toBe(sign))

test.each(['1.2', '1.2.3.4', '', 'v1.2.3'])('"%s" is no version', text =>
  expect(() => compareAppVersions(text, '1.2.3')).toThrow('Invalid app version'),
)

const installed = { version: '0.7.333', build: 333 }

// In the last row the release meets the needed version but is the installed build itself, so it is
// not available.
test.each<[string, number, string | undefined, object]>([
  ['0.7.333', 333, undefined, { phase: 'upToDate' }],
  ['0.7.333', 334, undefined, { phase: 'testFlightAvailable' }],
  ['0.7.334', 1, '0.7.334', { phase: 'testFlightRequired', available: true }],
  ['0.7.334', 1, '0.7.335', { phase: 'testFlightRequired', available: false }],
  ['0.7.333', 333, '0.7.333', { phase: 'testFlightRequired', available: false }],
])('TestFlight has %s (%i), needed is %s', (version, build, required, update) => {
  const release = { version, build, url: new URL('https://tavo.test/t') }
  expect(testFlightUpdate(release, installed, required)).toMatchObject(update)
})
