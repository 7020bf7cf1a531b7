/*
 * Checks how the Tavo+ providers follow the service, with a scripted network, a scripted realtime
 * connection and a fake clock. Each test starts a phone with a list of answers, moves the clock to
 * let requests and reconnections happen, and then reads the providers or the recorded changes.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { collectReports, secretsOf } from '@/core/auth/testing'
import { path } from '@/core/network/api_path'
import { ownApiClientProvider } from '@/core/providers'
import { connectProvider } from '@/core/realtime/connection'
import { ScriptedService } from '@/core/realtime/testing'
import { startPhone } from '@/core/testing'
import { override } from '@/platform/container/container'
import { fetchProvider } from '@/platform/http/fetch_transport'
import { type Reply, ScriptedNetwork } from '@/platform/http/scripted_network'
import { entitlementProvider, hasActiveTavoPlusProvider, tavoPlusProvider } from './tavo_plus'

beforeEach(async () => {
  // The fake clock must be in place before a phone starts, so that the timers set by the phone are
  // moved by the tests.
  vi.useFakeTimers()
  // The page has been there for a moment.
  await vi.advanceTimersByTimeAsync(1_000)
  collectReports()
})
afterEach(() => {
  vi.useRealTimers()
})

const none = { body: { active: false, remainingMs: 0, expiresAt: null } }
/**
 * One hour remains, while a test moves the clock by about a minute, so this time does not run out
 * midway.
 */
const active = { body: { active: true, remainingMs: 3_600_000, expiresAt: '2030-01-01T00:00:00.000Z' } }

/** A phone whose service answers each question about Tavo+ in turn, and then always by the last one. */
async function phone(...answers: Reply[]) {
  let asked = 0
  const network = new ScriptedNetwork(({ url }) => {
    if (url.endsWith('/photos')) return { status: 403, body: { code: 'tavo_plus_required' } }
    // With two answers the third question takes index min(2, 1) = 1, the last one again.
    return url.endsWith('/subscriptions/me') ? answers[Math.min(asked++, answers.length - 1)]! : 404
  })
  const service = new ScriptedService()
  const { scope } = startPhone(
    await secretsOf('anna'),
    override(fetchProvider, () => network.fetch),
    override(connectProvider, () => service.connect),
  )
  const openings: boolean[] = []
  scope.listen(hasActiveTavoPlusProvider, isOpen => openings.push(isOpen))
  await vi.advanceTimersByTimeAsync(3_000)
  return { scope, service, asked: () => asked, openings }
}

test.each<[string, Reply]>([
  ['an answer', active],
  ['a refusal', 404],
])(
  '%s from before a connection does not hold, and nothing closes while it is asked again',
  async (_, first) => {
    const { service, asked, openings } = await phone(first, active)
    // Asked once at the start and once more when the connection stands; the cut below adds the
    // third question.
    expect(asked()).toBe(2)
    service.cut()
    await vi.advanceTimersByTimeAsync(60_000)
    expect(asked()).toBe(3)
    // A single entry means that no false came in between, not even while the question was open.
    expect(openings).toEqual([true])
  },
)

test('whoever is refused something for lack of Tavo+ is asked about it again', async () => {
  const { scope } = await phone(active, none)
  await expect(scope.read(ownApiClientProvider).send('POST', path`/photos`)).rejects.toThrow()
  await vi.advanceTimersByTimeAsync(3_000)
  expect(scope.read(tavoPlusProvider)).toEqual({ value: false, busy: false })
})

test('what was paid counts, also while the service cannot say how much time there is', async () => {
  const { scope } = await phone(none, 500)
  // An hour is learned from the payment, and the failing refresh that follows adds an error
  // without taking the value away.
  scope.read(entitlementProvider.controller).paidUntil(new Date(Date.now() + 3_600_000))
  await vi.advanceTimersByTimeAsync(60_000)
  expect(scope.read(tavoPlusProvider)).toMatchObject({ value: true, error: { statusCode: 500 } })
})
