/*
 * Tries a running service over HTTP: lost answers, idempotency keys, refresh tokens, addresses in
 * answers, long names and who may use the controls. The tests share one service and its world, so
 * a new test needs emails and usernames that no other has taken. The control paths plant faults,
 * hand over mailed codes and make members.
 */
import { once } from 'node:events'
import { request as httpRequest } from 'node:http'
import { text } from 'node:stream/consumers'
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import { type Service, startService } from './service'

let service: Service

beforeAll(async () => {
  service = await startService()
})
afterAll(() => service.close())
beforeEach(() => call('DELETE', '/control/faults'))

interface Answer {
  status: number
  body: Record<string, unknown>
}

/**
 * Reads the body as JSON whatever the status, so an answer with an empty body makes the call
 * reject.
 */
async function call(method: string, path: string, body?: object, headers = {}): Promise<Answer> {
  const answer = await fetch(service.address + path, {
    method,
    headers: { ...(body && { 'content-type': 'application/json' }), ...headers },
    ...(body && { body: JSON.stringify(body) }),
  })
  return { status: answer.status, body: await answer.json() }
}

/**
 * The code is fetched from the mail control, and the answer of the last step carries the
 * registration token. The address enters the query unescaped, so it must hold no plus or
 * ampersand.
 */
async function confirmAddress(email: string) {
  await call('POST', '/v1/auth/code', { email })
  const { code } = (await call('GET', `/control/mail?to=${email}`)).body
  return call('POST', '/v1/auth/verify', { email, code, platform: 'android' })
}

const form = {
  inviteCode: 'tavo gold',
  displayName: 'New',
  birthDate: '1990-02-03',
  gender: 'MALE',
  platform: 'android',
}

test.each([
  ['before it took effect', 'before'],
  ['after it took effect', 'after'],
])('a registration whose answer is lost %s makes one member, under one key', async (_, drop) => {
  const username = `lost_${drop}`
  const { registrationToken } = (await confirmAddress(`${username}@tavo.test`)).body
  const register = (key: string) =>
    call('POST', '/v1/auth/register', { ...form, registrationToken, username }, { 'idempotency-key': key })

  await call('POST', '/control/faults', { path: '/v1/auth/register', drop, times: 1 })
  await expect(register(`${drop}-first-key`)).rejects.toThrow()
  // Without the pause this would pass for the browser's own repeat, which is lost as well.
  await new Promise(resolve => setTimeout(resolve, 250))
  // Same key as the lost attempt. Whether or not that one took effect, this has to succeed, and
  // the next call must get the very same answer; a new key then meets a token that is already
  // spent.
  const second = await register(`${drop}-first-key`)
  expect(second).toMatchObject({ status: 200, body: { userId: expect.any(String) } })
  expect(await register(`${drop}-first-key`)).toEqual(second)
  expect(await register(`${drop}-other-key`)).toMatchObject({
    status: 400,
    body: { code: 'registration_expired' },
  })
})

test('a key is busy while its request runs, and belongs to one request', async () => {
  const headers = { 'idempotency-key': 'one-key-for-all' }
  const ask = (email: string) => call('POST', '/v1/auth/code', { email }, headers)
  await call('POST', '/control/faults', { path: '/v1/auth/code', delayMs: 200, times: 1 })
  // Not awaited yet: the same key has to be asked for again while this request is held back for
  // 200 ms.
  const late = ask('late@tavo.test')
  await expect.poll(async () => (await ask('late@tavo.test')).body.code).toBe('request_in_progress')
  expect((await late).status).toBe(200)
  expect(await ask('late@tavo.test')).toEqual(await late)
  expect((await ask('other@tavo.test')).status).toBe(422)
})

test('a used refresh token opens the door only while its successor was never seen', async () => {
  const made = await call('POST', '/control/members', {})
  const refresh = async (refreshToken: unknown) => await call('POST', '/v1/auth/refresh', { refreshToken })
  const me = (tokens: Answer) =>
    call('GET', '/v1/users/me', undefined, { authorization: `Bearer ${tokens.body.accessToken}` })

  await refresh(made.body.refreshToken)
  const again = await refresh(made.body.refreshToken)
  expect(again.status, 'the first answer may have been lost').toBe(200)
  // Using the new access token proves that the successor arrived. After that, showing the old
  // refresh token ends the whole login, new tokens included, so this check has to come before the
  // next one.
  expect((await me(again)).status).toBe(200)
  expect((await refresh(made.body.refreshToken)).status, 'the successor is in use').toBe(401)
  expect((await refresh(again.body.refreshToken)).status, 'two hold one login, so it ended').toBe(401)
  expect((await me(again)).status).toBe(401)
})

test.each([
  ['by another name of this machine', { host: 'localhost:1' }, 'http://localhost:1/'],
  ['through a tunnel', { host: 'tavo.example', 'x-forwarded-proto': 'https' }, 'https://tavo.example/'],
])('who comes %s finds all files and releases there', async (_, headers, origin) => {
  const { accessToken } = (await call('POST', '/control/logins', { username: 'mira' })).body
  const authorization = `Bearer ${accessToken}`
  for (const path of ['/v1/feed/recommended', '/v1/app-config']) {
    // With node:http the Host header can differ from the address that is dialled, as it would
    // behind a tunnel.
    const asked = httpRequest(service.address + path, { headers: { ...headers, authorization } }).end()
    const [answer] = await once(asked, 'response')
    const addresses = (await text(answer)).match(/https?:\/\/[^/]+\/(media|release)/g)!
    expect(addresses.length).toBeGreaterThan(0)
    expect(addresses.filter(each => !each.startsWith(origin))).toEqual([])
  }
})

test('a letter may be an emoji of many parts, but not a heap of marks', async () => {
  const { accessToken } = (await call('POST', '/control/members')).body
  const rename = (displayName: string) =>
    call('PATCH', '/v1/users/me', { displayName }, { authorization: `Bearer ${accessToken}` })
  // A family is one letter to a reader, though built of eleven code points, so this name has 40
  // letters.
  expect((await rename('👨🏿‍👩🏿‍👧🏿‍👦🏿'.repeat(40))).status).toBe(200)
  // This is a single letter too, so counting letters alone would let it pass. At two bytes a mark
  // it takes about 200 kB, below the body limit of 256 KiB, so the name itself is refused.
  expect((await rename(`a${'\u0301'.repeat(100_000)}`)).status).toBe(400)
})

test.each([
  ['a tool on this machine', {}, 200],
  ['the app', { origin: 'http://127.0.0.1' }, 200],
  ['a page of another site', { origin: 'https://elsewhere.test' }, 403],
  ['a page whose name was bent to this machine', { host: 'elsewhere.test' }, 403],
  ['a page without an origin', { origin: 'null' }, 403],
  ['a guest of a tunnel that ends here', { 'x-forwarded-for': '127.0.0.1' }, 403],
])('the controls meet %s', async (_, headers: Record<string, string>, status) => {
  const { port, host } = new URL(service.address)
  // The port is chosen at start, so the table cannot hold the app's real origin; it is put in
  // here. A host from the table, spread after the real one, replaces it.
  const origin = headers.origin === 'http://127.0.0.1' ? { origin: `http://${host}` } : {}
  const answered = await new Promise(resolve =>
    httpRequest({ port, path: '/control/mail', headers: { host, ...headers, ...origin } }, answer => {
      answer.resume()
      resolve(answer.statusCode)
    }).end(),
  )
  expect(answered).toBe(status)
})
