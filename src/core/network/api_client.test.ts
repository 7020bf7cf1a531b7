/*
 * Drives the `ApiClient` that the container builds for a signed-in member against a scripted
 * network in place of `fetch`, all in fake time. `phone` starts the app with Anna's login;
 * `outcome` reduces a call to its value, the status of its refusal or 'no answer'. Most tests then
 * compare that with the requests the network saw, since their number tells repeats, renewals and
 * blocked calls apart. `reports` collects what goes to the reporter and is renewed before each
 * test.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { override } from '@/platform/container/container'
import { fetchProvider } from '@/platform/http/fetch_transport'
import { type Reply, ScriptedNetwork, type SentRequest } from '@/platform/http/scripted_network'
import { collectReports, loginFor, MemorySecrets, storageOn, tokensOf } from '../auth/testing'
import { tokenStorageProvider } from '../auth/token_storage'
import { appVersion } from '../config/app_build'
import { replaceReporter } from '../errors/reporter'
import { FormatError, type Json } from '../json'
import { apiClientProvider } from '../providers'
import { afterAllTime, startPhone } from '../testing'
import { lastWords } from './api_client'
import { publicApiClientProvider } from './api_clients'
import { ApiException } from './api_exception'
import { path } from './api_path'
import { appOutdatedProvider } from './app_outdated'
import type { FailedAttempt } from './steps/trace'

let reports: string[]

beforeEach(() => {
  vi.useFakeTimers()
  reports = collectReports()
})
afterEach(() => {
  vi.useRealTimers()
})

/** A phone on which Anna is signed in. */
async function phone(network: ScriptedNetwork) {
  const secrets = new MemorySecrets()
  await storageOn(secrets).storeLogin(loginFor('anna'), { isCurrent: true })
  const { scope, session, lifecycle } = startPhone(
    secrets,
    override(fetchProvider, () => network.fetch),
  )
  await vi.advanceTimersByTimeAsync(0)
  return { scope, session, lifecycle, api: scope.read(apiClientProvider) }
}

const readId = (json: Json) => json.text('id')
/**
 * Only an `ApiException` is reduced to a status; another error comes back as it is, so an
 * unexpected one fails the comparison and an expected `FormatError` can be compared itself.
 */
const statusOf = (error: unknown) =>
  error instanceof ApiException ? (error.statusCode ?? 'no answer') : error

/** What the caller gets: the value, or the status of the refusal. */
const outcome = (asked: Promise<unknown>) => afterAllTime(asked.catch(statusOf))

const good = { body: { id: 'p1' } }
/**
 * A 409 is repeated only with this code: the row with a bare 409 ends after one request.
 */
const stillRunning = { status: 409, body: { code: 'request_in_progress' } }
const busy = (retryAfter: string) => ({ status: 503, headers: { 'retry-after': retryAfter } })

// The last reply serves all later requests, so `[503]` lasts for the first attempt and four
// repeats: 5 requests. Three passing faults and a good answer make 4. A wish of 45 seconds is not
// waited for, nor is "5, 10", which is no valid time; both end after one request although a good
// answer stands ready.
test.each<[string, Reply[], unknown, number]>([
  ['a good answer', [good], 'p1', 1],
  ['a passing fault', [503, 502, 504, good], 'p1', 4],
  ['a fault that stays', [503], 503, 5],
  ['a lost connection', ['lost', good], 'p1', 2],
  ['no connection', ['lost'], 'no answer', 5],
  ['silence', ['silence', good], 'p1', 2],
  ['a refusal', [404], 404, 1],
  ['another conflict', [409], 409, 1],
  ['too many requests', [{ status: 429, headers: { 'retry-after': '1' } }, good], 429, 1],
  ['an error of the service', [500], 500, 1],
  ['a repeat that comes too early', [stillRunning, good], 'p1', 2],
  ['busy for long', [busy('45'), good], 503, 1],
  ['busy for an unreadable time', [busy('5, 10'), good], 503, 1],
  ['the login page of a hotel', [{ body: '<html>' }], 'no answer', 1],
])('%s', async (_, replies, result, requests) => {
  const network = ScriptedNetwork.inTurn(...replies)
  const { api } = await phone(network)
  expect(await outcome(api.getObject(path`/posts/p1`, readId))).toBe(result)
  expect(network.requests).toHaveLength(requests)
})

test.each([
  ['10', 10],
  ['0', 0.5],
  ['Thu, 01 Jan 2026 00:00:20 GMT', 20],
])('"retry-after: %s" is waited for', async (wish, seconds) => {
  vi.setSystemTime('2026-01-01T00:00:00Z')
  const network = ScriptedNetwork.inTurn(busy(wish), good)
  const { api } = await phone(network)
  const start = Date.now()
  await outcome(api.getObject(path`/posts/p1`, readId))
  const waited = (Date.now() - start) / 1000
  // A wait may fall short of the wish by a quarter: 10 seconds allow 7.5 to 10, and the date, 20
  // seconds ahead, 15 to 20. For "0" the row expects about half a second, 0.375 to 0.625, so a
  // busy service is not asked again at once.
  expect(waited).toBeGreaterThanOrEqual(seconds * 0.75)
  expect(waited).toBeLessThanOrEqual(Math.max(seconds, 0.625))
})

test.each<[string, boolean, Reply, number, number]>([
  ['a dead line', true, 'silence', 2, 41],
  ['a phone without a network', false, 'lost', 1, 0],
])('%s is told in time', async (_, online, reply, requests, seconds) => {
  // The random part of the waits is fixed, so that the total can be compared to the second.
  vi.spyOn(Math, 'random').mockReturnValue(0.5)
  const network = ScriptedNetwork.inTurn(reply)
  const { api, lifecycle } = await phone(network)
  lifecycle.change({ online })
  const start = Date.now()
  const failed = api.send('PUT', path`/users/${'boris'}/follow`).catch(() => Date.now() - start)
  expect(Math.round(((await outcome(failed)) as number) / 1000)).toBe(seconds)
  expect(network.requests).toHaveLength(requests)
})

test('the time in which the phone stood still is nobody’s wait', async () => {
  let stoodStill = 0
  // Taken before the spy is set; the mock would otherwise call itself without end.
  const now = performance.now.bind(performance)
  vi.spyOn(performance, 'now').mockImplementation(() => now() + stoodStill)
  const network = new ScriptedNetwork(() => {
    if (stoodStill > 0) return good
    // The clock jumps while the first request is under way. A minute exceeds the 41 seconds after
    // which a dead line is given up, so a call that counted it would have no time left for the
    // repeat.
    stoodStill = 60_000
    return 'lost'
  })
  const { api } = await phone(network)
  expect(await outcome(api.getObject(path`/posts/p1`, readId))).toBe('p1')
})

test('a write whose answer was lost takes effect once, and its caller hears of it', async () => {
  const effects = new Map<string, object>()
  let answers = 0
  const network = new ScriptedNetwork(({ headers, body }) => {
    // The caller names no key, so the chain must add one. Without it both calls would share `null`
    // here, and the second would get 'comment 1'.
    const key = headers.get('idempotency-key')!
    effects.set(key, effects.get(key) ?? { id: `comment ${effects.size + 1}`, body })
    return ++answers === 1 ? 'lost' : { body: effects.get(key) }
  })
  const { api } = await phone(network)
  const comment = () => api.send('POST', path`/comments`, { body: { text: 'Hi' }, read: readId })
  expect(await outcome(comment())).toBe('comment 1')
  expect(await outcome(comment())).toBe('comment 2')
  const ids = network.requests.map(({ headers }) => headers.get('x-request-id'))
  expect(ids[0]).toBe(ids[1])
  expect(ids[2]).not.toBe(ids[1])
})

test('what a request tells the service', async () => {
  const network = ScriptedNetwork.inTurn(good)
  const { api } = await phone(network)
  // Null and undefined drop out of the query, while the null in the body below travels. The slash
  // in the path value is encoded, so it cannot lead to another path.
  const options = { query: { limit: 20, cursor: null, after: undefined, q: 'Ёж & co' }, idempotencyKey: 'k1' }
  await outcome(api.send('PUT', path`/users/${'../a b'}/posts`, { ...options, body: { text: null } }))
  const [{ method, url, headers, body }] = network.requests as [SentRequest]
  expect([method, url, body]).toEqual([
    'PUT',
    'https://tavo.test/v1/users/..%2Fa%20b/posts?limit=20&q=%D0%81%D0%B6+%26+co',
    { text: null },
  ])
  expect(Object.fromEntries(headers)).toEqual({
    'accept-language': 'en',
    authorization: `Bearer ${tokensOf('anna').accessToken}`,
    'content-type': 'application/json',
    'idempotency-key': 'k1',
    'x-app-platform': 'android',
    'x-app-version': appVersion,
    'x-request-id': expect.stringMatching(/^[\da-f-]{36}$/),
    'x-tavo-live-backgrounds': '2',
  })
})

// In an address, "." and ".." are resolved away and an empty segment leaves a gap, so the request
// would ask for something else. `#request` throws the 404 itself, before anything is sent.
test.each(['.', '..', ''])('an identifier "%s" leads nowhere', async id => {
  const network = ScriptedNetwork.inTurn(good)
  const { api } = await phone(network)
  expect(await outcome(api.getObject(path`/users/${id}/posts`, readId))).toBe(404)
  expect(network.requests).toEqual([])
})

test('a caller that decides about repeats itself is told of the first failure', async () => {
  const network = ScriptedNetwork.inTurn(503, good)
  const { api } = await phone(network)
  expect(await outcome(api.send('POST', path`/live/l1/heartbeat`, { retry: false }))).toBe(503)
})

test('the login page of a hotel has taken nothing', async () => {
  const { api } = await phone(ScriptedNetwork.inTurn({ body: '<html>' }))
  // A call without `read` skips the check of the body's shape; the leading "<" gives the page away
  // in `#request`, despite its good status.
  expect(await outcome(api.send('POST', path`/chats/story-answers`))).toBe('no answer')
})

test.each<[string, Reply]>([
  ['a spent token', 401],
  ['a busy service', 503],
  ['a lost line', 'lost'],
])('last words are said once: %s', async (_, reply) => {
  const network = ScriptedNetwork.inTurn(reply)
  const { api } = await phone(network)
  // `retry: false` reaches the chain as `repeatable`, and the single request in the first row
  // means that the refused token is not renewed either.
  await outcome(api.send('POST', path`/live/l1/leave`, lastWords))
  expect(network.requests).toHaveLength(1)
})

test.each<[string, Reply, number]>([
  ['under way', 'silence', 100],
  ['waiting for a repeat', 503, 100],
])('a request given up while %s ends at once', async (_, reply, milliseconds) => {
  const network = ScriptedNetwork.inTurn(reply)
  const { api } = await phone(network)
  const search = new AbortController()
  const asked = api.getObject(path`/search`, readId, { signal: search.signal }).catch(statusOf)
  await vi.advanceTimersByTimeAsync(milliseconds)
  search.abort()
  await vi.advanceTimersByTimeAsync(0)
  // `asked` stands first, so it wins if it is settled; otherwise the plain value does. No further
  // time is given.
  expect(await Promise.race([asked, 'still waiting'])).toBe('no answer')
  // A repeat still on a timer would go out now and be counted.
  await vi.runAllTimersAsync()
  expect(network.requests).toHaveLength(1)
})

test('a token that is refused again is not renewed again', async () => {
  const network = new ScriptedNetwork(({ url }) =>
    url.endsWith('/auth/refresh') ? { body: tokensOf('anna', 1) } : 401,
  )
  const { api } = await phone(network)
  // The refresh succeeds, yet `me` is refused again, so the 401 goes to the caller; with this
  // network, renewing each time would never end.
  expect(await outcome(api.getObject(path`/users/me`, readId))).toBe(401)
  expect(network.requests.map(({ url }) => url.split('/').at(-1))).toEqual(['me', 'refresh', 'me'])
})

test('a sign-out ends what its session still waits for, and lets nothing new out', async () => {
  const network = ScriptedNetwork.inTurn('silence')
  const { api, session } = await phone(network)
  const asked = api.getObject(path`/users/me`, readId).catch(statusOf)
  await vi.advanceTimersByTimeAsync(0)
  await session.signOut()
  await vi.advanceTimersByTimeAsync(0)
  expect(await Promise.race([asked, 'still waiting'])).toBe('no answer')
  // This is still the client of the ended session: it refuses by itself, and the count of requests
  // stays at 1.
  expect(await outcome(api.getObject(path`/users/me`, readId))).toBe('no answer')
  expect(network.requests).toHaveLength(1)
})

test("nothing is sent in another member's name while the session changes hands", async () => {
  const network = ScriptedNetwork.inTurn(good)
  const { api, scope } = await phone(network)
  // Only the stored login changes; the client in use was built for Anna's session, which is the
  // state midway through a switch.
  await scope.read(tokenStorageProvider).storeLogin(loginFor('boris'), { isCurrent: true })
  expect(await outcome(api.getObject(path`/users/me`, readId))).toBe('no answer')
  expect(network.requests).toEqual([])
})

test('a refused version of the app is noticed, whoever asked', async () => {
  const { scope } = await phone(ScriptedNetwork.inTurn(426))
  expect(scope.read(appOutdatedProvider)).toBe(false)
  // The public client has no session, so this shows that a 426 is noticed in the part of the chain
  // that both kinds of client share.
  expect(await outcome(scope.read(publicApiClientProvider).getObject(path`/app-config`, readId))).toBe(426)
  expect(scope.read(appOutdatedProvider)).toBe(true)
})

test('a page lacks what only a newer app knows, and says so', async () => {
  const readKind = (json: Json) => json.enum('kind', ['photo', 'postShare'])
  const items = [{ kind: 'PHOTO' }, { kind: 'HOLOGRAM' }, { kind: 'POST_SHARE' }]
  const network = ScriptedNetwork.inTurn(
    { body: { items, nextCursor: null } },
    { body: { items: [{ kind: 'PHOTO' }, { kind: 7 }] } },
  )
  const { api } = await phone(network)
  // An unknown name costs only its item, but the 7 in the second reply is no text and fails the
  // whole page. `toStrictEqual` also rules out a `nextCursor` that is present as undefined.
  expect(await outcome(api.getPage(path`/posts`, readKind))).toStrictEqual({ items: ['photo', 'postShare'] })
  expect(reports).toEqual(['list item left out: Unknown items[1].kind from the API: HOLOGRAM'])
  expect(await outcome(api.getPage(path`/posts`, readKind))).toEqual(
    new FormatError('items[1].kind: expected text'),
  )
})

test('a kept answer is there without a network, for this account', async () => {
  const { api, session, scope } = await phone(ScriptedNetwork.inTurn(good, 'lost'))
  await outcome(api.getObject(path`/users/me`, readId, { keepAs: 'me' }))
  expect(await api.keptAnswer('me', readId)).toBe('p1')
  await session.switchAccount(undefined)
  // Read from the scope again, since the change of account brings another client; `api` is still
  // the one made for Anna.
  expect(await scope.read(apiClientProvider).keptAnswer('me', readId)).toBeUndefined()
})

test.each<[string, Reply[], string[]]>([
  ['a good answer', [good], ['GET /v1/posts/:id', 'ended 200']],
  ['a refusal', [404], ['GET /v1/posts/:id', 'ended 404']],
  [
    'a recovery',
    [503, 'lost', good],
    [
      'GET /v1/posts/:id',
      'ended 503',
      'reported 503, repeats 0',
      'GET /v1/posts/:id',
      'ended connection',
      'reported connection, repeats 1',
      'GET /v1/posts/:id',
      'ended 200',
      'noted recovered',
    ],
  ],
])('with an address to report to, %s is traced', async (_, replies, expected) => {
  const seen: string[] = []
  const network = ScriptedNetwork.inTurn(...replies)
  const { api } = await phone(network)
  replaceReporter({
    reportError: error => {
      const { http_status, failure_type, retry_attempt } = (error as FailedAttempt).tags
      seen.push(`reported ${http_status ?? failure_type}, repeats ${retry_attempt}`)
    },
    recordMessage: message => seen.push(`noted ${message.match(/recovered/)}`),
    setIdentity() {},
    traceRequest: name => {
      seen.push(name)
      return { headers: { 'sentry-trace': 'abc' }, end: outcome => seen.push(`ended ${outcome}`) }
    },
  })
  await outcome(api.getObject(path`/posts/${crypto.randomUUID()}`, readId))
  expect(seen).toEqual(expected)
  // Each attempt is a trace of its own, and the headers it returns must go out with that attempt.
  expect(network.requests.every(({ headers }) => headers.get('sentry-trace') === 'abc')).toBe(true)
})
