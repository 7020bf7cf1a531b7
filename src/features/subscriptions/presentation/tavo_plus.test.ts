import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { collectReports, secretsOf } from '@/core/auth/testing'
import { connectProvider } from '@/core/realtime/connection'
import { ScriptedService } from '@/core/realtime/testing'
import { startPhone } from '@/core/testing'
import { override } from '@/platform/container/container'
import { fetchProvider } from '@/platform/http/fetch_transport'
import { type Reply, ScriptedNetwork } from '@/platform/http/scripted_network'
import { hasActiveTavoPlusProvider } from './tavo_plus'

beforeEach(async () => {
  vi.useFakeTimers()
  // The page has been there for a moment.
  await vi.advanceTimersByTimeAsync(1_000)
  collectReports()
})
afterEach(() => {
  vi.useRealTimers()
})

const active = { body: { active: true, remainingMs: 3_600_000, expiresAt: '2030-01-01T00:00:00.000Z' } }

test.each<[string, Reply, number]>([
  ['an answer that came with the first connection holds', active, 1],
  ['a failure is asked about again once there is one', 404, 2],
])('%s, and one from before a gap does not', async (_, first, times) => {
  const replies = [first]
  let asked = 0
  const network = new ScriptedNetwork(({ url }) => {
    if (!url.endsWith('/subscriptions/me')) return 404
    asked++
    return replies.shift() ?? active
  })
  const service = new ScriptedService()
  const { scope } = startPhone(
    await secretsOf('anna'),
    override(fetchProvider, () => network.fetch),
    override(connectProvider, () => service.connect),
  )
  scope.subscribe(hasActiveTavoPlusProvider, () => {})
  await vi.advanceTimersByTimeAsync(3_000)
  expect([asked, scope.read(hasActiveTavoPlusProvider)]).toEqual([times, true])
  service.cut()
  await vi.advanceTimersByTimeAsync(60_000)
  expect([asked, scope.read(hasActiveTavoPlusProvider)]).toEqual([times + 1, true])
})
