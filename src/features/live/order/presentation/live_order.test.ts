import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { collectReports, secretsOf } from '@/core/auth/testing'
import { connectProvider } from '@/core/realtime/connection'
import { ScriptedService } from '@/core/realtime/testing'
import { startPhone } from '@/core/testing'
import { override } from '@/platform/container/container'
import { fetchProvider } from '@/platform/http/fetch_transport'
import { ScriptedNetwork } from '@/platform/http/scripted_network'
import { liveRestrictionsProvider, liveViewersProvider } from './live_order'

beforeEach(() => {
  vi.useFakeTimers()
  collectReports()
})
afterEach(() => void vi.useRealTimers())

const pass = (milliseconds: number) => vi.advanceTimersByTimeAsync(milliseconds)

test('whoever is let back is among the viewers again, whichever answer comes first', async () => {
  const anna = { id: 'anna', displayName: 'Anna', isVerified: false, hasTavoPlus: false }
  let isBanned = true
  const network = new ScriptedNetwork(({ url }) => {
    if (url.includes('/restrictions')) return { body: isBanned ? [{ user: anna, kind: 'BAN' }] : [] }
    return { body: { items: isBanned ? [] : [anna], nextCursor: null } }
  })
  const service = new ScriptedService()
  const { scope } = startPhone(
    await secretsOf('nino'),
    override(connectProvider, () => async (...call) => ({
      ...(await service.connect(...call)),
      ask: async () => ({ ok: true, viewers: 1 }),
    })),
    override(fetchProvider, () => network.fetch),
  )
  const [viewers, restrictions] = [liveViewersProvider('s'), liveRestrictionsProvider('s')]
  scope.subscribe(viewers, () => {})
  scope.subscribe(restrictions, () => {})
  const there = () => scope.read(viewers).value?.items.map(({ user }) => user.id)
  await pass(3_000)
  expect(there()).toEqual([])
  isBanned = false
  scope.read(viewers.controller).upkeep.mayHaveChanged()
  scope.read(restrictions.controller).upkeep.mayHaveChanged()
  await pass(3_000)
  expect(there()).toEqual(['anna'])
})
