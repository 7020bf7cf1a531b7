/*
 * Drives the login flow against a scripted service and secrets held in memory, on a fake clock
 * that the tests move forward. A test builds a phone, sets the replies by path, calls the flow as
 * its screens would, and then checks the state, the signed-in user and the requests that went out.
 * Replies are looked up when a request arrives, so they may change between two steps. A second
 * phone built on the same secrets plays the part of a reloaded page.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { sessionUserIdProvider } from '@/core/auth/session'
import { collectReports, MemorySecrets, tokensOf } from '@/core/auth/testing'
import { LocalStorageUnavailable } from '@/core/errors/user_facing_error'
import { startPhone } from '@/core/testing'
import { override } from '@/platform/container/container'
import { SecureStorageUnavailable } from '@/platform/files/secure_storage'
import { fetchProvider } from '@/platform/http/fetch_transport'
import { type Reply, ScriptedNetwork, type SentRequest } from '@/platform/http/scripted_network'
import { emptyForm } from '../domain/registration_form'
import { loginFlowProvider } from './login_flow'
import { pendingInvitationProvider } from './pending_invitation_controller'

let reports: string[]
beforeEach(() => {
  // The flow and `inSeconds` both read this clock, so resend times can be compared exactly.
  vi.useFakeTimers({ now: Date.parse('2026-05-01T12:00:00Z') })
  reports = collectReports()
})
afterEach(() => {
  vi.useRealTimers()
})

const begun = { isRestored: true, isChecked: false, form: emptyForm }
/**
 * Moves no time, but gives timers that are due and waiting promises their turn. The flow doesn't
 * wait for some of its writes, so tests call this before they look at the secrets.
 */
const settled = () => vi.advanceTimersByTimeAsync(0)
const inSeconds = (seconds: number) => new Date(Date.now() + seconds * 1000)

const sent: Reply = { body: { expiresIn: 600, resendIn: 30 } }
/**
 * Tests compare with this very object (`reply === anna`) to tell a login from other answers, so it
 * must be passed on as it is, not copied.
 */
const anna: Reply = { body: { status: 'authorized', userId: 'anna', ...tokensOf('anna') } }
const unknown: Reply = { body: { status: 'registration_required', registrationToken: 'proof' } }
const refused = (code: string, details = {}): Reply => ({ status: 400, body: { code, ...details } })

/** A phone whose service answers each path as told, and one that was never told. */
async function phone(secrets = new MemorySecrets()) {
  const replies: Record<string, Reply | Promise<Reply>> = { '/auth/code': sent, '/auth/logout': 200 }
  // What follows `/v1` is the key: `…/v1/auth/code` finds `/auth/code`. A path without a reply
  // gets 404, so each test has to set `/auth/verify` itself.
  const network = new ScriptedNetwork(({ url }) => replies[url.split('/v1')[1]!] ?? 404)
  const { scope, session } = startPhone(
    secrets,
    override(fetchProvider, () => network.fetch),
  )
  await settled()
  const flow = scope.read(loginFlowProvider.controller)
  // Until the kept progress has been read, the state is not yet the one that `begun` describes.
  await flow.restored
  const asked = (path: string) => network.requests.filter(({ url }) => url.endsWith(path))
  return { scope, session, flow, replies, asked, secrets, who: () => scope.read(sessionUserIdProvider) }
}

/** An answer that comes when the test says so. */
function later() {
  // The `!` holds because a promise runs its executor at once: `answer` is set before `later`
  // returns.
  let answer!: (reply: Reply) => void
  const reply = new Promise<Reply>(resolve => {
    answer = resolve
  })
  return { reply, answer }
}

test.each([
  ['an address with an account signs in', anna, false, undefined, {}],
  ['a new address needs an invitation', unknown, false, 'invitation', { registrationToken: 'proof' }],
  ['a new address with an invitation registers', unknown, true, 'register', { registrationToken: 'proof' }],
  [
    'a wrong code is entered again',
    refused('wrong_code'),
    true,
    undefined,
    { refusal: { request: 'verify', error: { code: 'wrong_code' } } },
  ],
])('%s', async (_, reply, isInvited, step, shown) => {
  const { scope, flow, replies, who, secrets } = await phone()
  const invitations = scope.read(pendingInvitationProvider.controller)
  replies['/invites/TAVO'] = { body: {} }
  if (isInvited) await invitations.open('TAVO')
  replies['/auth/verify'] = reply

  expect(await flow.sendCode('anna@tavo.test')).toBe('code')
  const asked = { email: 'anna@tavo.test', resendAvailableAt: inSeconds(30) }
  expect(flow.state).toEqual({ ...begun, ...asked, mailId: expect.any(String) })
  expect(await flow.verify('123456')).toBe(step)

  // Signing in resets the flow, so the address is expected in the state only for the other
  // replies.
  const isIn = reply === anna
  expect(flow.state.running).toBeUndefined()
  expect(flow.state).toMatchObject({ ...(isIn ? {} : asked), ...shown })
  expect([who(), await invitations.current()]).toEqual([
    isIn ? 'anna' : undefined,
    isInvited ? { code: 'TAVO' } : undefined,
  ])
  // The proof must be among the secrets exactly when the state shows a token, or a reload would
  // lose the step or bring back a finished one.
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
  expect(flow.state).toEqual(begun)
  // Only the tokens are left: the progress was removed by the reset that follows a sign-in, which
  // nobody waits for, hence the pause above.
  expect([...secrets.records.keys()]).toEqual(['auth.tokens'])
  expect(secrets.stored).toMatchObject({ active: { name: 'anna@tavo.test' } })
})

test('who asks again too early has a code already, and is told when the next one can come', async () => {
  const { flow, replies } = await phone()
  replies['/auth/code'] = refused('resend_cooldown', { resendIn: 17 })
  expect(await flow.sendCode('anna@tavo.test')).toBe('code')
  // There is no `mailId` here: the flow draws one only when the service has sent a mail, and this
  // refusal came first.
  expect(flow.state).toEqual({ ...begun, email: 'anna@tavo.test', resendAvailableAt: inSeconds(17) })

  // Without `resendIn` there is no time to show, so the flow keeps the refusal itself for the
  // screen where the code is entered.
  replies['/auth/code'] = refused('resend_cooldown')
  expect(await flow.sendCode('anna@tavo.test')).toBe('code')
  expect(flow.state).toMatchObject({
    email: 'anna@tavo.test',
    refusal: { error: { code: 'resend_cooldown' } },
  })
})

test('a second tap sends nothing', async () => {
  const { flow, replies, asked } = await phone()
  // The first call sets `running` before it waits for anything, so the second one, made in the
  // same turn, finds it and returns undefined.
  expect(await Promise.all([flow.sendCode('a@tavo.test'), flow.sendCode('a@tavo.test')])).toEqual([
    'code',
    undefined,
  ])
  const { reply, answer } = later()
  replies['/auth/verify'] = reply
  const check = flow.verify('123456')
  expect(await Promise.all([flow.verify('123456'), flow.sendCode('b@tavo.test')])).toEqual([
    undefined,
    undefined,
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
  // Leaving replaces the current attempt and takes back `running`. The first lets the flow ignore
  // the late answer, the second lets the next `sendCode` through.
  flow.leave()
  expect(await flow.sendCode('boris@tavo.test')).toBe('code')
  // Each change puts a new object in place of the state, so this one stays as it was and can be
  // compared later.
  const { state } = flow
  answer(late)
  await check
  expect([flow.state, who()]).toEqual([state, undefined])
  // A login that nobody uses is given back.
  expect(asked('/auth/logout').map(({ body }) => body)).toEqual(
    late === anna ? [{ refreshToken: tokensOf('anna').refreshToken }] : [],
  )
})

test('a code whose check was left lets its person in when it is entered once more', async () => {
  const { flow, replies, asked, who } = await phone()
  const { reply, answer } = later()
  replies['/auth/verify'] = reply
  await flow.sendCode('anna@tavo.test')
  const check = flow.verify('123456')
  await settled()
  flow.leave()
  // This refusal brings no new mail, so address and `mailId` stay the same. The late login is
  // therefore kept for the code instead of being given back.
  replies['/auth/code'] = refused('resend_cooldown', { resendIn: 17 })
  await flow.sendCode('anna@tavo.test')
  answer(anna)
  await check
  expect(who()).toBeUndefined()
  // The service remembers its answer.
  await flow.verify('123456')
  // The second check brings the same refresh token as the login set aside. The flow must forget
  // that one before it resets, or it would log out the session just begun.
  expect([who(), asked('/auth/logout').length]).toEqual(['anna', 0])
})

test('a code whose answer was lost is checked again under the same key, also when the page is lost', async () => {
  const { flow, replies, asked, secrets } = await phone()
  await flow.sendCode('anna@tavo.test')
  const keyOf = (request: SentRequest | undefined) => request!.headers.get('idempotency-key')
  // No answer will come, so `check` can't end until the clock is moved on below.
  replies['/auth/verify'] = 'lost'
  const check = flow.verify('123456')
  // The key is drawn from the code by the browser, in its own time.
  await vi.waitFor(() => expect(asked('/auth/verify')).toHaveLength(1))
  await vi.advanceTimersByTimeAsync(60_000)
  expect([await check, String(flow.state.refusal?.error)]).toEqual([
    undefined,
    expect.stringContaining('no answer'),
  ])
  // The new page finds the `mailId` among the secrets. With the same address and code it leads to
  // the same key as before.
  const reloaded = await phone(secrets)
  reloaded.replies['/auth/verify'] = refused('wrong_code')
  await reloaded.flow.verify('123456')
  await reloaded.flow.verify('654321')
  const keys = [...asked('/auth/verify'), ...reloaded.asked('/auth/verify')].map(keyOf)
  // All requests but the last carried 123456, however many there were, and must share one key. The
  // last carried 654321 and needs its own, or it could get the answer to the other code.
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
  const { state } = flow
  // Progress is kept for an hour; 59 and 61 minutes lie on either side of that limit.
  await vi.advanceTimersByTimeAsync(minutes * 60_000)

  const { flow: reloaded } = await phone(secrets)
  expect(reloaded.state).toEqual(isKept ? state : begun)
})

test('the address is still there when the page is lost before its code is sent', async () => {
  const { flow, replies, secrets } = await phone()
  // This reply never comes, so the call below must not be awaited. The address is stored before
  // the request goes out, and that is all the new page finds.
  replies['/auth/code'] = later().reply
  void flow.sendCode('anna@tavo.test')
  await settled()
  const { flow: reloaded } = await phone(secrets)
  expect(reloaded.state).toEqual({ ...begun, email: 'anna@tavo.test' })
})

test('a phone that keeps no secrets lets nobody in, but says so, and does once it keeps them', async () => {
  const { flow, replies, secrets, who } = await phone()
  secrets.problem = new SecureStorageUnavailable('locked')
  replies['/auth/verify'] = anna
  // Progress that can't be stored is reported and doesn't stop the flow. Only the sign-in fails,
  // because it needs room for the tokens.
  expect(await flow.sendCode('anna@tavo.test')).toBe('code')
  await flow.verify('123456')
  expect(flow.state.refusal?.error).toBeInstanceOf(LocalStorageUnavailable)
  expect(who()).toBeUndefined()
  expect(reports).toContainEqual(expect.stringContaining('not kept: auth.progress'))
  // The address is still in the state after the failure, so the same code can be entered again
  // without a new mail.
  secrets.problem = undefined
  await flow.verify('123456')
  expect(who()).toBe('anna')
})

test('who comes back from the form goes on without another code', async () => {
  const { flow, replies, asked } = await phone()
  replies['/auth/verify'] = unknown
  await flow.sendCode('anna@tavo.test')
  await flow.verify('123456')
  flow.leave()
  // Leaving keeps the token, so the same address goes straight past the code. The step is
  // `invitation` because none is in hand.
  expect(await flow.sendCode('anna@tavo.test')).toBe('invitation')
  expect(asked('/auth/code')).toHaveLength(1)
  // The token proves one address only, so another address drops it and needs a code of its own.
  expect(await flow.sendCode('boris@tavo.test')).toBe('code')
  expect(flow.state.registrationToken).toBeUndefined()
})
