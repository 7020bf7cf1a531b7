/*
 * Feeds a configuration through a scripted network and checks where paths lead under its rules. A
 * helper starts a phone, waits for the rules and hands out the function under test, so the tests
 * deal with paths alone.
 */
import { expect, test, vi } from 'vitest'
import { collectReports, MemorySecrets } from '@/core/auth/testing'
import { serverConfigPartsProvider, serverConfigProvider } from '@/core/config/server_config'
import { startPhone } from '@/core/testing'
import { override } from '@/platform/container/container'
import { fetchProvider } from '@/platform/http/fetch_transport'
import { ScriptedNetwork } from '@/platform/http/scripted_network'
import { linkedLocationProvider } from './linked_location'

const id = '0f8fad5b-d9cb-469f-a165-70867728950e'
/**
 * Profiles and streams have different hosts here, yet the tests pass bare paths: the host must not
 * matter.
 */
const links = { profileBase: 'https://tavo.test/u', liveBase: 'https://live.tavo.test/l' }
const invites = { codeLength: 8, linkBase: 'https://tavo.test/i' }

async function locationsWith(config: object) {
  collectReports()
  const { scope } = startPhone(
    new MemorySecrets(),
    override(serverConfigPartsProvider, () => []),
    override(fetchProvider, () => ScriptedNetwork.inTurn({ body: config }).fetch),
  )
  scope.listen(serverConfigProvider, () => {})
  // The provider gives `undefined` until the rules have a value, so the `!` below holds only after
  // this wait.
  await vi.waitFor(() => expect(scope.read(serverConfigProvider).value).toBeDefined())
  return scope.read(linkedLocationProvider)!
}

// An id in capitals comes out in small letters, and a space in a code as %20. The paths with two
// slashes must not be read as naming a host, nor throw: '//[' would, if it were resolved as a URL
// of its own.
test.each([
  [`/u/${id.toUpperCase()}`, `/users/${id}`],
  [`/l/${id}`, `/live/${id}`],
  ['/i/ABCD EFGH', '/login/invitation/ABCD%20EFGH'],
  ['/u/anna', undefined],
  ['//evil.test/i/ABCD', undefined],
  ['//[', undefined],
])('the path %s leads to %s, whatever host the app is on', async (path, location) => {
  expect((await locationsWith({ links, invites }))(path)).toBe(location)
})

test('rules that cannot be read spoil only their own links', async () => {
  const locationOf = await locationsWith({ links: {}, invites })
  expect([locationOf(`/u/${id}`), locationOf('/i/ABCD')]).toEqual([undefined, '/login/invitation/ABCD'])
})
