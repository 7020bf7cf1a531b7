/*
 * Exercises the renewal of access tokens through the whole client, from a request that is refused
 * with 401 to the stored logins and the session state. Each test starts a phone over in-memory
 * secrets, with Anna active and Boris kept aside, while a scripted network plays the service and
 * records refreshes and logouts. The clock is faked, so a request is awaited through helpers that
 * move time on until it settles.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { override } from '@/platform/container/container'
import { fetchProvider } from '@/platform/http/fetch_transport'
import { type Reply, ScriptedNetwork, type SentRequest } from '@/platform/http/scripted_network'
import { path } from '../network/api_path'
import { apiClientProvider } from '../providers'
import { startPhone } from '../testing'
import type { SessionController } from './session'
import { collectReports, secretsOf, tokensOf } from './testing'

// Hashing takes real time, while the faked clock stands still.
const realTick = setImmediate

/** Waits until this is so. `pace`: how many faked milliseconds pass between two looks. */
async function until(isDone: () => boolean, pace = 1_000) {
  while (!isDone()) {
    // Moves timers on, such as the pauses between attempts; the real tick after it gives hashing a
    // chance to finish.
    await vi.advanceTimersByTimeAsync(pace)
    await new Promise(resolve => realTick(resolve))
  }
}

/**
 * Polls a flag instead of just awaiting, because the promise may depend on timers that run only
 * while the clock is moved.
 */
async function finished<T>(asked: Promise<T>, pace?: number): Promise<T> {
  let isDone = false
  void asked.finally(() => {
    isDone = true
  })
  await until(() => isDone, pace)
  return asked
}

let reports: string[]
beforeEach(() => {
  vi.useFakeTimers()
  reports = collectReports()
})
afterEach(() => {
  vi.useRealTimers()
})

const renewed = (refreshes: number): Reply => ({ body: tokensOf('anna', refreshes) })

/** A service that refuses access tokens older than `goodFrom` refreshes, and answers refreshes with `refresh`. */
async function phone(refresh: (attempt: number) => Reply | Promise<Reply>, { goodFrom = 1 } = {}) {
  // The order counts: the last account is the active one, so Anna is signed in and Boris is saved.
  const secrets = await secretsOf('boris', 'anna')
  const refreshes: SentRequest[] = []
  const logouts: unknown[] = []
  const network = new ScriptedNetwork(request => {
    // push returns the new length, so the first refresh is attempt 1.
    if (request.url.endsWith('/auth/refresh')) return refresh(refreshes.push(request))
    if (request.url.endsWith('/auth/logout')) return logouts.push(request.body) && 200
    // The last part of an access token is its refresh count: with goodFrom 1, a token ending in
    // ".0" gets 401 and one ending in ".1" is answered.
    const token = request.headers.get('authorization')?.split('.').at(-1)
    return Number(token) < goodFrom ? 401 : { body: {} }
  })
  // Each call starts the app anew on the same secrets and network, which serves as a reload or as
  // a second window.
  const open = () =>
    startPhone(
      secrets,
      override(fetchProvider, () => network.fetch),
    )
  const { scope, session } = open()
  await vi.advanceTimersByTimeAsync(0)
  /** "ok", or the status that the caller sees. */
  const ask = (window = scope) =>
    window
      .read(apiClientProvider)
      .send('POST', path`/posts/p1/like`)
      .then(
        () => 'ok',
        error => error.statusCode ?? 'no answer',
      )
  return { session, secrets, refreshes, logouts, ask, open }
}

test('ten requests with an expired token share one refresh', async () => {
  const { ask, refreshes, session } = await phone(() => renewed(1))
  const answers = Promise.all(Array.from({ length: 10 }, () => ask()))
  expect(await finished(answers)).toEqual(Array(10).fill('ok'))
  expect(refreshes).toHaveLength(1)
  // The refresh goes out without the expired access token; its refresh token travels in the body.
  expect(refreshes[0]!.headers.get('authorization')).toBeNull()
  expect(session.state).toMatchObject({ phase: 'signedIn', userId: 'anna' })
})

test('ten requests without a network share one attempt', async () => {
  const { ask, refreshes } = await phone(() => 'lost')
  await finished(Promise.all(Array.from({ length: 10 }, () => ask())))
  // A lost request may be sent several times, so the ids are compared and not the number of
  // requests: one id means one shared attempt.
  expect(new Set(refreshes.map(request => request.headers.get('x-request-id'))).size).toBe(1)
})

const page = { body: '<html>Welcome to our hotel' }
const banned = { status: 403, body: { code: 'account_banned' } }
// Columns: the case, the answer to the refresh, what the caller sees, and the session afterwards.
// Only 401 and 403 end the session, and only 403 passes a reason on; the caller then sees the 401
// of its own request. Any other failure leaves the member signed in.
test.each<[string, Reply, unknown, object]>([
  ['a refusal', 401, 401, { phase: 'signedOut', savedAccountIds: new Set(['boris']) }],
  ['a refusal with a reason', banned, 401, { phase: 'signedOut', reason: { code: 'account_banned' } }],
  [
    'an unreadable reason',
    { ...page, status: 403 },
    401,
    { phase: 'signedOut', reason: { statusCode: 403 } },
  ],
  ['the login page of a hotel', page, 'no answer', { phase: 'signedIn' }],
  ['an answer without tokens', { body: {} }, 'no answer', { phase: 'signedIn' }],
  ['a failing service', 500, 500, { phase: 'signedIn' }],
  ['no network', 'lost', 'no answer', { phase: 'signedIn' }],
])('a refresh that meets %s', async (_, reply, seen, state) => {
  const { ask, session, secrets } = await phone(() => reply)
  expect(await finished(ask())).toBe(seen)
  expect(session.state).toMatchObject(state)
  // An empty object matches any login, while null demands that none is active. Boris must stay in
  // every case.
  expect(secrets.stored).toMatchObject({
    active: session.state.phase === 'signedIn' ? {} : null,
    saved: { boris: {} },
  })
  expect(reports.join()).not.toContain(tokensOf('anna').refreshToken)
})

/** Lets something happen while a refresh is under way, before its answer. */
async function duringRefresh(
  reply: Reply,
  happen: (session: SessionController, ask: () => Promise<unknown>) => Promise<unknown>,
) {
  let answer = (_: Reply) => {}
  const late = new Promise<Reply>(resolve => {
    answer = resolve
  })
  // Only the first refresh, Anna's, is held back. Later ones are answered at once with tokens for
  // Boris, who needs them after a change of account.
  const all = await phone(attempt => (attempt === 1 ? late : { body: tokensOf('boris', 1) }))
  const asked = all.ask()
  // Without this wait the change could come before the refresh was sent, and the test would miss
  // the overlap.
  await until(() => all.refreshes.length === 1)
  await happen(all.session, all.ask)
  answer(reply)
  return { ...all, seen: await finished(asked) }
}

test('tokens that come after a sign-out are ended at the service too', async () => {
  const { seen, session, secrets, logouts } = await duringRefresh(renewed(1), session => session.signOut())
  expect(seen).not.toBe('ok')
  expect(session.state.phase).toBe('signedOut')
  expect(secrets.stored).toMatchObject({ active: null })
  // The late pair finds no login to replace, so its own refresh token, "anna 1", is sent to the
  // logout.
  expect(logouts).toEqual([{ refreshToken: tokensOf('anna', 1).refreshToken }])
})

// The number is the refresh count of Anna's stored token afterwards: "anna 1" when the pair
// arrived, still "anna 0" when it was refused.
test.each<[string, Reply, number]>([
  ['new tokens are kept with the account', renewed(1), 1],
  ['a refusal does not touch the session', 401, 0],
])('after a change of account %s', async (_, reply, refreshes) => {
  const { session, secrets, logouts } = await duringRefresh(reply, session => session.switchAccount('boris'))
  expect(session.state).toMatchObject({ phase: 'signedIn', userId: 'boris' })
  expect(secrets.stored).toMatchObject({
    saved: { anna: { refresh: tokensOf('anna', refreshes).refreshToken } },
  })
  expect(logouts).toEqual([])
})

test('another account does not wait for the refresh of the one before', async () => {
  let seen: unknown
  await duringRefresh(renewed(1), async (session, ask) => {
    await session.switchAccount('boris')
    // A pace of 0 keeps the clock still, so Boris must get his answer while Anna's refresh is
    // still pending, not after some timeout.
    seen = await finished(ask(), 0)
  })
  expect(seen).toBe('ok')
})

test('an answer that was lost is asked for again under its own key, also after a reload', async () => {
  // Attempts 1 to 8 are lost. The first request gives up within these, and the one after the
  // reload goes on until the ninth.
  const { ask, open, refreshes } = await phone(attempt => (attempt < 9 ? 'lost' : renewed(1)))
  expect(await finished(ask())).toBe('no answer')
  const { scope } = open()
  await vi.advanceTimersByTimeAsync(0)
  expect(await finished(ask(scope))).toBe('ok')
  // The key is derived from the refresh token, and that is still "anna 0" in storage after the
  // reload.
  expect(new Set(refreshes.map(request => request.headers.get('idempotency-key'))).size).toBe(1)
})

test('two windows never refresh with one token', async () => {
  const { ask, open, refreshes } = await phone(attempt => renewed(attempt))
  const other = open()
  await vi.advanceTimersByTimeAsync(0)
  expect(await finished(Promise.all([ask(), ask(other.scope)]))).toEqual(['ok', 'ok'])
  // The windows share only the lock and the record: whoever gets the lock second rereads the
  // login, finds "anna 1" and skips the exchange.
  expect(refreshes).toHaveLength(1)
})
