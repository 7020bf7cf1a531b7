/*
 * Checks what outlives a restart without a network: highlights and featured gifts of the signed-in
 * member do, those of someone else do not. The phone is started twice over the same files in
 * memory, first with a network that answers and then with one that loses the request.
 */
import { expect, test, vi } from 'vitest'
import { collectReports, secretsOf } from '@/core/auth/testing'
import { startPhone } from '@/core/testing'
import { giftFeaturedProvider } from '@/features/gifts/presentation/gifts'
import { highlightsProvider } from '@/features/stories/presentation/highlights/highlights'
import { type Loaded, override, type Provider } from '@/platform/container/container'
import { filesProvider } from '@/platform/files/files'
import { memoryFiles } from '@/platform/files/memory_files'
import { fetchProvider } from '@/platform/http/fetch_transport'
import { ScriptedNetwork } from '@/platform/http/scripted_network'

const cover = {
  kind: 'IMAGE',
  id: 'sea',
  url: 'https://media.test/sea',
  expiresAt: '2030-01-01T00:00:00.000Z',
  width: 3,
  height: 4,
}

test('what stands on the own profile is there at the next start, of others nothing is kept', async () => {
  collectReports()
  const files = memoryFiles()
  const start = async (network: ScriptedNetwork) => {
    const { scope } = startPhone(
      await secretsOf('anna'),
      override(filesProvider, () => files),
      override(fetchProvider, () => network.fetch),
    )
    // Gives highlights and then gifts, first for anna and then for vera. The expected lists below
    // follow this order.
    const shown: Provider<Loaded<readonly object[]>>[] = ['anna', 'vera'].flatMap(id => [
      highlightsProvider(id),
      giftFeaturedProvider(id),
    ])
    for (const each of shown) scope.subscribe(each, () => {})
    // An empty list counts as 0 and a missing value as undefined. So anna's 0 at the second start
    // means that her lack of gifts was remembered, while of vera nothing is known.
    return () => shown.map(each => scope.read(each).value?.length)
  }
  const online = await start(
    new ScriptedNetwork(({ url }) => {
      if (url.endsWith('/highlights')) return { body: [{ id: '1', title: 'The sea', cover }] }
      return url.endsWith('/gifts/featured') ? { body: { items: [] } } : 404
    }),
  )
  await vi.waitFor(() => expect(online()).toEqual([1, 0, 1, 0]))
  const offline = await start(ScriptedNetwork.inTurn('lost'))
  await vi.waitFor(() => expect(offline()).toEqual([1, 0, undefined, undefined]))
})
