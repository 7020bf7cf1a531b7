import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { secretsOf } from '@/core/auth/testing'
import { connectProvider } from '@/core/realtime/connection'
import { ScriptedService } from '@/core/realtime/testing'
import { startPhone } from '@/core/testing'
import { override } from '@/platform/container/container'
import { fetchProvider } from '@/platform/http/fetch_transport'
import { ScriptedNetwork } from '@/platform/http/scripted_network'
import { liveLimitsProvider } from '../../domain/live_limits'
import { liveDiscoverProvider } from './live_discover'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

const anna = { id: 'anna', displayName: 'Anna', isVerified: false, hasTavoPlus: false }
const stream = (id: string, title = id) => ({
  ...{ id, title, host: { ...anna, id: `host of ${id}` }, guests: [], titleRevision: 1, previewRevision: 0 },
  ...{ visibility: 'PUBLIC', bannerRevision: 0, status: 'LIVE', viewers: 5, peakViewers: 9 },
  createdAt: '2027-01-01T00:00:00.000Z',
})

const limits = {
  ...{ titleMax: 80, chatMax: 300, bannerMax: 80, heartbeatIntervalMs: 10_000, giftLevels: undefined },
  canvas: { maxElements: 9, perUser: 3, textMax: 80 },
  preview: { intervalMs: 30_000, maxSide: 640, maxBytes: 200_000 },
}

test('who looks for a stream sees at once which begin and which are over, and none changes its place', async () => {
  const service = new ScriptedService()
  const network = new ScriptedNetwork(({ url }) => ({
    body: url.includes('/discover') ? ['a', 'b', 'c'].map(id => stream(id)) : { ...anna, permissions: [] },
  }))
  const { scope } = startPhone(
    await secretsOf('anna'),
    override(connectProvider, () => service.connect),
    override(fetchProvider, () => network.fetch),
    override(liveLimitsProvider, () => limits),
  )
  scope.subscribe(liveDiscoverProvider, () => {})
  await vi.advanceTimersByTimeAsync(3_000)
  for (const each of [stream('d'), stream('c', 'c again')]) service.tell('live:started', { stream: each })
  service.tell('live:ended', { streamId: 'b' })
  expect(scope.read(liveDiscoverProvider).value?.map(({ title }) => title)).toEqual(['a', 'c again', 'd'])
})
