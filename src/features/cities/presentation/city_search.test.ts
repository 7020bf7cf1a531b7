/*
 * Checks which requests typing leads to, and when. Fake timers play the pauses between keystrokes,
 * and a scripted network records the addresses asked for.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { MemorySecrets } from '@/core/auth/testing'
import { startPhone } from '@/core/testing'
import { override } from '@/platform/container/container'
import { fetchProvider } from '@/platform/http/fetch_transport'
import { ScriptedNetwork } from '@/platform/http/scripted_network'
import { cityLimitsProvider } from '../domain/city_limits'
import { citySearchProvider } from './city_search'

// Set up before each test, so that the waiting of the search runs on the test's clock.
beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

const page = { items: [{ id: 1, name: 'Kazan', country: 'Russia', countryCode: 'RU' }], nextCursor: 'c2' }

/** Types text after text, each after so many milliseconds, and gives what the service was asked for. */
async function asked(...typed: [text: string, after: number][]) {
  const network = ScriptedNetwork.inTurn({ body: page })
  const { scope } = startPhone(
    new MemorySecrets(),
    override(fetchProvider, () => network.fetch),
    override(cityLimitsProvider, () => ({ searchMin: 2, searchMax: 60 })),
  )
  let leave = () => {}
  for (const [text, after] of typed) {
    // The pause passes while the previous text is still listened to, so a search that has waited
    // long enough is sent before the next text replaces it.
    await vi.advanceTimersByTimeAsync(after)
    leave()
    leave = scope.listen(citySearchProvider(text), () => {})
  }
  // Gives the last text time to be asked for, as no further keystroke follows.
  await vi.advanceTimersByTimeAsync(300)
  return network.requests.map(({ url }) => new URL(url).search)
}

test.each<[string, [string, number][], string[]]>([
  ['the largest cities at once', [['', 0]], ['?q=']],
  ['nothing for a single letter', [['k', 0]], []],
  [
    'once for a word typed quickly',
    [
      ['ka', 0],
      ['kaz', 150],
      ['kaza', 150],
    ],
    ['?q=kaza'],
  ],
  [
    'again after a pause',
    [
      ['ka', 0],
      ['kaz', 400],
    ],
    ['?q=ka', '?q=kaz'],
  ],
])('the service is asked for %s', async (_, typed, queries) => {
  // Leaving "ka" after 150 ms drops its request, while after 400 ms it has already been sent.
  expect(await asked(...typed)).toEqual(queries)
})
