/*
 * Checks in which order a ringing call reaches the tone, the phone's notifications and the
 * service. One helper starts a signed-in phone whose fakes all write to a single shared list, so a
 * test compares the steps and their order at once. Every step goes through since, which empties
 * the list, acts, lets fake time pass and returns what was noted.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { jwtSubject } from '@/core/auth/login'
import { collectReports, secretsOf } from '@/core/auth/testing'
import { openPagesProvider } from '@/core/navigation/open_pages'
import { sendingProvider } from '@/core/outbox/sending'
import { connectProvider } from '@/core/realtime/connection'
import { ScriptedService } from '@/core/realtime/testing'
import { startPhone } from '@/core/testing'
import { override } from '@/platform/container/container'
import { fetchProvider } from '@/platform/http/fetch_transport'
import { ScriptedNetwork } from '@/platform/http/scripted_network'
import { ringerProvider } from '@/platform/sound/ringer'
import { callMediaFactoryProvider } from '../data/call_media_factory'
import { callLimitsProvider } from '../domain/call_limits'
import type { PhoneCalls } from '../domain/phone_calls'
import { callControllerProvider } from './call_controller/call_controller'
import { limits, ScriptedMedia } from './call_controller/testing'
import { callRingingProvider } from './call_ringing'
import { phoneCallsProvider } from './phone_calls'

beforeEach(() => {
  vi.useFakeTimers()
  collectReports()
})
afterEach(() => void vi.useRealTimers())

const person = (id: string) => ({ id, displayName: id, isVerified: false, hasTavoPlus: false })
const call = {
  id: 'call',
  conversationId: 'chat',
  kind: 'AUDIO',
  status: 'RINGING',
  createdAt: '2026-05-01T12:00:00Z',
  caller: person('mira'),
  callee: person('boris'),
}

/** Boris is signed in, and Anna is kept. */
async function phone() {
  const heard: string[] = []
  const service = new ScriptedService()
  const network = new ScriptedNetwork(({ method, url, headers }) => {
    const path = new URL(url).pathname.replace('/v1', '')
    // Only POSTs are noted, each with the account its token belongs to: when Boris declines, the
    // entry is '/calls/call/decline boris'.
    if (method === 'POST') heard.push(`${path} ${jwtSubject(headers.get('authorization')!)}`)
    if (path === '/calls/ringing') return { body: { items: [] } }
    // Only accepting turns the call active and brings a connection; the remaining paths answer
    // with the call as it rings.
    if (path !== '/calls/call/accept') return { body: call }
    const connection = { url: '', token: '', connectionId: 'connection', replacing: false }
    return { body: { call: { ...call, status: 'ACTIVE' }, connection } }
  })
  const note = (name: string) => async () => void heard.push(name)
  const calls: Partial<PhoneCalls> = {
    isSetUp: true,
    ring: note('notification'),
    quiet: note('no notification'),
    end: note('end'),
    listen: () => () => {},
    look: async () => {},
  }
  const media = new ScriptedMedia({ delay: () => 1, problem: () => undefined })
  const { scope, lifecycle, window, session } = startPhone(
    await secretsOf('anna', 'boris'),
    override(connectProvider, () => service.connect),
    override(fetchProvider, () => network.fetch),
    override(openPagesProvider, () => () => undefined),
    override(callLimitsProvider, () => limits),
    override(callMediaFactoryProvider, () => async () => media),
    override(phoneCallsProvider, () => calls as PhoneCalls),
    override(ringerProvider, () => ({ start: note('tone'), stop: note('no tone') })),
  )
  // No screen is drawn here, so these subscriptions are what sets both duties running.
  for (const duty of [sendingProvider, callRingingProvider]) scope.subscribe(duty, () => {})
  // Lets the start settle. Whatever it notes is dropped, as since empties the list first.
  await vi.advanceTimersByTimeAsync(3_000)
  const since = async (act: () => unknown) => {
    heard.length = 0
    act()
    await vi.advanceTimersByTimeAsync(500)
    // A copy, because the next step empties heard in place and would clear a result that a test
    // still holds.
    return heard.slice()
  }
  const rings = () => service.tell('call:incoming', { call, declineToken: 'token' })
  return { scope, lifecycle, window, session, since, rings, media }
}

test('a call rings in the app, or by a notification while that is not in front', async () => {
  const { scope, lifecycle, since, rings } = await phone()
  expect(await since(rings)).toEqual(['no notification', 'tone'])
  // The same call told a second time must not start the tone again.
  expect(await since(rings)).toEqual([])
  // The tone stops before the notification is asked for, and on the way back the notification goes
  // before the tone starts, so the two do not overlap.
  expect(await since(() => lifecycle.change({ state: 'hidden' }))).toEqual(['no tone', 'notification'])
  expect(await since(() => lifecycle.change({ state: 'resumed' }))).toEqual(['no notification', 'tone'])
  expect(await since(() => scope.read(callControllerProvider.controller).decline())).toEqual([
    'end',
    'no tone',
    '/calls/call/decline boris',
  ])
})

test.each<[string, (it: Awaited<ReturnType<typeof phone>>) => unknown]>([
  ['goes to another account', ({ session }) => session.switchAccount('anna')],
  ['goes on in another window', ({ window }) => window.become('elsewhere')],
  ['closes the page', ({ lifecycle }) => lifecycle.change({ state: 'frozen' })],
])('who %s in the middle of a call hangs up', async (_, leave) => {
  const it = await phone()
  await it.since(it.rings)
  await it.since(() => it.scope.read(callControllerProvider.controller).accept())
  // Proves that the call had begun, so that the hangup below ends a call and does not refuse one.
  expect(it.scope.read(callControllerProvider).phase).toBe('active')
  // Exactly one request, and still as Boris even where the member has just switched to Anna: the
  // account that took the call has to end it.
  expect(await it.since(() => leave(it))).toEqual(['/calls/call/hangup boris'])
  // Telling the service is not enough; the media must be let go as well.
  expect(it.media.isHolding).toBe(false)
})
