import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { meProvider } from '@/core/auth/me'
import { collectReports, secretsOf } from '@/core/auth/testing'
import type { JsonObject } from '@/core/json'
import { AppLocalizations } from '@/core/l10n/localizations'
import { connectProvider } from '@/core/realtime/connection'
import { ScriptedService } from '@/core/realtime/testing'
import { startPhone } from '@/core/testing'
import { override } from '@/platform/container/container'
import { fetchProvider } from '@/platform/http/fetch_transport'
import { ScriptedNetwork } from '@/platform/http/scripted_network'
import type { LifecycleState } from '@/platform/page/lifecycle'
import type { PeerPresence } from '../domain/peer_presence'
import { peerPresenceProvider } from './peer_presence_controller'
import { presenceLabel } from './presence_label'
import { presenceReportingProvider } from './presence_reporting'

beforeEach(() => {
  vi.useFakeTimers()
  collectReports()
})
afterEach(() => {
  vi.useRealTimers()
})

const pass = (milliseconds: number) => vi.advanceTimersByTimeAsync(milliseconds)

const me = {
  id: 'boris',
  permissions: [],
  isPrivate: false,
  showActivity: false,
  callsFrom: 'NOBODY',
  messagesFrom: 'NOBODY',
}

/** Boris's phone. What it asks about others waits for an answer. */
async function phone() {
  const service = new ScriptedService()
  const asked: { userId: unknown; answer: (presence: JsonObject) => Promise<unknown> }[] = []
  const { scope, ...rest } = startPhone(
    await secretsOf('anna', 'boris'),
    override(fetchProvider, () => new ScriptedNetwork(() => ({ body: me })).fetch),
    override(connectProvider, () => async (token, listener) => ({
      ...(await service.connect(token, listener)),
      ask: (_, { userId }) =>
        new Promise(resolve => {
          asked.push({
            userId,
            answer(presence) {
              resolve({ ok: true, presence })
              return pass(0)
            },
          })
        }),
    })),
  )
  scope.listen(presenceReportingProvider, () => {})
  // Also past the first reason to ask again.
  await pass(3_000)
  return { ...rest, scope, service, asked }
}

async function watchVera() {
  const all = await phone()
  const shown: (PeerPresence | undefined)[] = []
  const vera = peerPresenceProvider('vera')
  const leave = all.scope.listen(vera, presence => shown.push(presence))
  await pass(0)
  return { ...all, shown, leave, kinds: () => shown.map(each => each?.kind) }
}

test('an answer that may be older than the last change is asked for again', async () => {
  const { asked, service, kinds } = await watchVera()
  service.tell('presence:changed', { userId: 'ilya', hidden: true })
  service.tell('presence:changed', { userId: 'vera', online: true })
  await asked[0]!.answer({ lastSeenAt: null })
  expect(kinds()).toEqual(['online'])
  await asked[1]!.answer({ hidden: true })
  expect(kinds()).toEqual(['online', 'hidden'])
  await pass(60_000)
  expect(asked.map(each => each.userId)).toEqual(['vera', 'vera'])
})

type Phone = Awaited<ReturnType<typeof watchVera>>

test.each<[string, (phone: Phone) => unknown]>([
  ['a new connection', ({ service }) => service.cut()],
  ['a change of a relation', ({ service }) => service.tell('relationship:changed', {})],
  [
    'showing the own activity again',
    ({ scope }) => {
      scope.read(meProvider.controller).merge({ showActivity: true })
    },
  ],
])('asks again after %s', async (_, happen) => {
  const phone = await watchVera()
  await phone.asked[0]!.answer({ hidden: true })
  await pass(60_000)
  expect(phone.asked.length).toBe(1)
  happen(phone)
  await pass(3_000)
  expect(phone.asked.length).toBeGreaterThan(1)
})

test('the service hears when nobody looks any more, and another account sees no late answer', async () => {
  const { asked, service, leave, kinds, session, scope } = await watchVera()
  await session.switchAccount('anna')
  await asked[0]!.answer({ online: true })
  expect(kinds()).toEqual([])
  leave()
  await pass(1_000)
  expect(service.sent).toContainEqual(['presence:unwatch', { userId: 'vera' }])
  expect(scope.read(peerPresenceProvider('vera'))).toBeUndefined()
})

test.each<[string, [LifecycleState, number][], boolean[]]>([
  [
    'a look at another app',
    [
      ['hidden', 4_900],
      ['resumed', 9_000],
    ],
    [],
  ],
  ['a while in another app', [['hidden', 5_100]], [false]],
  [
    'a return',
    [
      ['hidden', 60_000],
      ['resumed', 0],
    ],
    [false, true],
  ],
  [
    'a page that is frozen or closed',
    [
      ['hidden', 100],
      ['frozen', 0],
    ],
    [false],
  ],
])('%s is told as %j → %j', async (_, states, told) => {
  const { service, lifecycle } = await phone()
  const before = service.sent.length
  for (const [state, milliseconds] of states) {
    lifecycle.change({ state })
    await pass(milliseconds)
  }
  expect(service.sent.slice(before)).toEqual(told.map(active => ['presence:active', { active }]))
})

test('each connection learns whether the member is there', async () => {
  const { service, lifecycle } = await phone()
  lifecycle.change({ state: 'frozen' })
  service.cut()
  await pass(3_000)
  expect(service.sent).toEqual([true, false, false].map(active => ['presence:active', { active }]))
})

test.each<[string | undefined, string | undefined, string | undefined]>([
  ['2026-03-08T11:59:01', 'last seen just now', 'был(а) в сети только что'],
  ['2026-03-08T12:00:30', 'last seen just now', 'был(а) в сети только что'],
  ['2026-03-08T11:58:59', 'last seen 1 min ago', 'был(а) в сети 1 мин назад'],
  ['2026-03-08T11:00:01', 'last seen 59 min ago', 'был(а) в сети 59 мин назад'],
  ['2026-03-08T00:05:00', 'last seen today at 00:05', 'был(а) в сети сегодня в 00:05'],
  ['2026-03-07T23:55:00', 'last seen yesterday at 23:55', 'был(а) в сети вчера в 23:55'],
  ['2026-03-05T08:00:00', 'last seen Mar 5', 'был(а) в сети 5 мар.'],
  [undefined, undefined, undefined],
])('at noon of 8 March, %s reads %s', (at, ...labels) => {
  const presence: PeerPresence = { kind: 'lastSeen', at: at === undefined ? undefined : new Date(at) }
  const noon = new Date('2026-03-08T12:00:00')
  expect(
    (['en', 'ru'] as const).map(name => presenceLabel(new AppLocalizations(name), presence, noon)),
  ).toEqual(labels)
})
