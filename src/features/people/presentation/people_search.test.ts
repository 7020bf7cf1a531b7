/*
 * Checks that the shortest allowed search follows the rules the service sends, and that a rule of
 * the wrong type doesn't stop the search. A scripted network plays both the configuration and the
 * search. Each case waits for the configuration, then starts its searches side by side and
 * compares the found ids.
 */
import { expect, test, vi } from 'vitest'
import { collectReports, secretsOf } from '@/core/auth/testing'
import { serverConfigPartsProvider, serverConfigProvider } from '@/core/config/server_config'
import { startPhone } from '@/core/testing'
import { override } from '@/platform/container/container'
import { fetchProvider } from '@/platform/http/fetch_transport'
import { ScriptedNetwork } from '@/platform/http/scripted_network'
import { peopleLimitsProvider } from '../domain/people_limits'
import { peopleSearchProvider } from './people_search'

// With a minimum of 2, "a" ends as an empty list and "an" finds `anna`. With the word `two`
// instead of a number, "a" finds her as well.
test.each([
  ['whose rules say two letters', { searchMin: 2 }, ['a', 'an'], [[], ['anna']]],
  ['whose rules cannot be read', { searchMin: 'two' }, ['a', 'an'], [['anna'], ['anna']]],
])('people are found at a service %s', async (_, people, typed, found) => {
  collectReports()
  const anna = { id: 'anna', displayName: 'Anna', isVerified: false, hasTavoPlus: false }
  const network = new ScriptedNetwork(({ url }) => ({
    body: url.endsWith('/app-config') ? { people } : { items: [anna] },
  }))
  const { scope } = startPhone(
    await secretsOf('boris'),
    override(serverConfigPartsProvider, () => [peopleLimitsProvider]),
    override(fetchProvider, () => network.fetch),
  )
  scope.listen(serverConfigProvider, () => {})
  // The searches must start after the rules are in, or "a" could be judged by another minimum.
  await vi.waitFor(() => expect(scope.read(serverConfigProvider).value).toBeDefined())
  const idsFor = (text: string) => {
    scope.listen(peopleSearchProvider(text), () => {})
    return vi.waitFor(() => {
      const { value, busy } = scope.read(peopleSearchProvider(text))
      expect(busy).toBe(false)
      return value?.map(({ id }) => id)
    })
  }
  expect(await Promise.all(typed.map(idsFor))).toEqual(found)
})
