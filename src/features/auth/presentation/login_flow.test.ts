import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { sessionUserIdProvider } from '@/core/auth/session'
import { collectReports, MemorySecrets, tokensOf } from '@/core/auth/testing'
import { startPhone } from '@/core/testing'
import { pendingInvitationProvider } from '@/features/invites/presentation/pending_invitation_controller'
import { override } from '@/platform/container/container'
import { fetchProvider } from '@/platform/http/fetch_transport'
import { type Reply, ScriptedNetwork, type SentRequest } from '@/platform/http/scripted_network'
import { SecureStorageUnavailable } from '@/platform/secure_storage'
import { loginFlowProvider } from './login_flow'

let reports: string[]
beforeEach(() => {
  vi.useFakeTimers({ now: Date.parse('2026-05-01T12:00:00Z') })
  reports = collectReports()
})
afterEach(() => {
  vi.useRealTimers()
})

const settled = () => vi.advanceTimersByTimeAsync(0)
const inSeconds = (seconds: number) => new Date(Date.now() + seconds * 1000)

const sent: Reply = { body: { expiresIn: 600, resendIn: 30 } }
const anna: Reply = { body: { status: 'authorized', userId: 'anna', ...tokensOf('anna') } }
const unknown: Reply = { body: { status: 'registration_required', registrationToken: 'proof' } }
const refused = (code: string, details = {}): Reply => ({ status: 400, body: { code, ...details } })

/** A phone whose service answers each path as told, and one that was never told. */
async function phone(secrets = new MemorySecrets()) {
  const replies: Record<string, Reply | Promise<Reply>> = { '/auth/code': sent, '/auth/logout': 200 }
  const network = new ScriptedNetwork(({ url }) => replies[url.split('/v1')[1]!] ?? 404)
  const { scope, session } = startPhone(
    secrets,
    override(fetchProvider, () => network.fetch),
  )
  await settled()
  const flow = scope.read(loginFlowProvider.controller)
  await flow.restored
  const asked = (path: string) => network.requests.filter(({ url }) => url.endsWith(path))
  return { scope, session, flow, replies, asked, secrets, who: () => scope.read(sessionUserIdProvider) }
}

/** An answer that comes when the test says so. */
function later() {
  let answer!: (reply: Reply) => void
  const reply = new Promise<Reply>(resolve => {
    answer = resolve
  })
  return { reply, answer }
}

test.each([
  ['an address with an account signs in', anna, false, 'done', {}],
  ['a new address needs an invitation', unknown, false, 'invitation', { registrationToken: 'proof' }],
  ['a new address with an invitation registers', unknown, true, 'register', { registrationToken: 'proof' }],
  [
    'a wrong code is entered again',
    refused('wrong_code'),
    true,
    'enterCode',
    { error: { code: 'wrong_code' } },
  ],
])('%s', async (_, reply, isInvited, step, shown) => {
  const { scope, flow, replies, who, secrets } = await phone()
  const invitations = scope.read(pendingInvitationProvider.controller)
  replies['/invites/TAVO'] = { body: {} }
  if (isInvited) await invitations.open('TAVO')
  replies['/auth/verify'] = reply

  expect(await flow.sendCode('anna@tavo.test')).toBe(true)
  const asked = { email: 'anna@tavo.test', resendAvailableAt: inSeconds(30) }
  expect(flow.state).toEqual({ isRestored: true, isLoading: false, ...asked })
  expect(await flow.verify('123456')).toBe(step)

  const isIn = step === 'done'
  expect(flow.state).toMatchObject({ isLoading: false, ...(isIn ? {} : asked), ...shown })
  expect([who(), await invitations.current()]).toEqual([
    isIn ? 'anna' : undefined,
    isInvited ? { code: 'TAVO' } : undefined,
  ])
  await settled()
  expect(JSON.stringify([...secrets.records]).includes('proof')).toBe('registrationToken' in shown)
})

test('signing in uses up the invitation in hand and the progress kept on the phone', async () => {
  const { scope, flow, replies, secrets } = await phone()
  replies['/invites/TAVO'] = { body: {} }
  replies['/auth/verify'] = anna
  const invitations = scope.read(pendingInvitationProvider.controller)
  await invitations.open('TAVO')
  await flow.sendCode('anna@tavo.test')
  await flow.verify('123456')
  await settled()
  expect(await invitations.current()).toBeUndefined()
  expect(flow.state).toEqual({ isRestored: true, isLoading: false })
  expect([...secrets.records.keys()]).toEqual(['auth.tokens'])
  expect(secrets.stored).toMatchObject({ active: { name: 'anna@tavo.test' } })
})

test('who asks again too early has a code already, and is told when the next one can come', async () => {
  const { flow, replies } = await phone()
  replies['/auth/code'] = refused('resend_cooldown', { resendIn: 17 })
  expect(await flow.sendCode('anna@tavo.test')).toBe(true)
  expect(flow.state).toEqual({
    isRestored: true,
    isLoading: false,
    email: 'anna@tavo.test',
    resendAvailableAt: inSeconds(17),
  })
})

test('a second tap sends nothing', async () => {
  const { flow, replies, asked } = await phone()
  expect(await Promise.all([flow.sendCode('a@tavo.test'), flow.sendCode('a@tavo.test')])).toEqual([
    true,
    false,
  ])
  const { reply, answer } = later()
  replies['/auth/verify'] = reply
  const check = flow.verify('123456')
  expect(await Promise.all([flow.verify('123456'), flow.sendCode('b@tavo.test')])).toEqual([
    'enterCode',
    false,
  ])
  answer(unknown)
  expect(await check).toBe('invitation')
  expect([asked('/auth/code').length, asked('/auth/verify').length]).toEqual([1, 1])
})

test.each<[string, Reply]>([
  ['a login', anna],
  ['a proof', unknown],
  ['a refusal', refused('wrong_code')],
])('%s that comes after its person has gone back changes nothing', async (_, late) => {
  const { flow, replies, asked, who } = await phone()
  const { reply, answer } = later()
  replies['/auth/verify'] = reply
  await flow.sendCode('anna@tavo.test')
  const check = flow.verify('123456')
  await settled()
  flow.leaveStep()
  expect(await flow.sendCode('boris@tavo.test')).toBe(true)
  const { state } = flow
  answer(late)
  await check
  expect([flow.state, who()]).toEqual([state, undefined])
  // A login that nobody uses is given back.
  expect(asked('/auth/logout').map(({ body }) => body)).toEqual(
    late === anna ? [{ refreshToken: tokensOf('anna').refreshToken }] : [],
  )
})

test('a code whose answer was lost is checked again under the same key', async () => {
  const { flow, replies, asked } = await phone()
  await flow.sendCode('anna@tavo.test')
  const keyOf = (request: SentRequest | undefined) => request!.headers.get('idempotency-key')
  replies['/auth/verify'] = 'lost'
  const check = flow.verify('123456')
  await vi.advanceTimersByTimeAsync(60_000)
  expect([await check, String(flow.state.error)]).toEqual(['enterCode', expect.stringContaining('no answer')])
  replies['/auth/verify'] = refused('wrong_code')
  await flow.verify('123456')
  await flow.verify('654321')
  const keys = asked('/auth/verify').map(keyOf)
  expect(new Set(keys.slice(0, -1)).size).toBe(1)
  expect(keys.at(-1)).not.toBe(keys[0])
})

test.each<[string, number, boolean]>([
  ['a reload goes on where it was', 59, true],
  ['after an hour it starts at the address', 61, false],
])('%s', async (_, minutes, isKept) => {
  const { flow, replies, secrets } = await phone()
  replies['/auth/verify'] = unknown
  await flow.sendCode('anna@tavo.test')
  await flow.verify('123456')
  const { email, resendAvailableAt, registrationToken } = flow.state
  await vi.advanceTimersByTimeAsync(minutes * 60_000)

  const { flow: reloaded } = await phone(secrets)
  expect(reloaded.state).toEqual({
    isRestored: true,
    isLoading: false,
    ...(isKept && { email, resendAvailableAt, registrationToken }),
  })
})

test('a phone that keeps no secrets lets nobody in, but says so', async () => {
  const { flow, replies, secrets, who } = await phone()
  secrets.problem = new SecureStorageUnavailable('locked')
  replies['/auth/verify'] = anna
  expect(await flow.sendCode('anna@tavo.test')).toBe(true)
  await expect(flow.verify('123456')).rejects.toThrow('locked')
  expect(flow.state).toMatchObject({ isLoading: false, error: secrets.problem })
  expect(who()).toBeUndefined()
  expect(reports).toEqual([expect.stringContaining('not kept: auth.progress')])
})
