import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { fetchTransport } from '@/platform/http/fetch_transport'
import { type Reply, ScriptedNetwork } from '@/platform/http/scripted_network'
import type { Json } from '../json'
import { apiChain } from './api_chain'
import { ApiClient } from './api_client'
import { ApiException } from './api_exception'
import { path } from './api_path'

beforeEach(() => {
  vi.useFakeTimers()
})
afterEach(() => {
  vi.useRealTimers()
})

const readId = (json: Json) => json.text('id')
const good = { body: { id: 'p1' } }
const inProgress = { status: 409, body: { code: 'request_in_progress' } }
const later = (retryAfter: string) => ({ status: 503, headers: { 'retry-after': retryAfter } })

function clientOf(network: ScriptedNetwork, session: Partial<Parameters<typeof apiChain>[0]> = {}) {
  const transport = fetchTransport(network.fetch, 20_000)
  const send = apiChain({ network: transport, language: () => 'en', markOutdated() {}, ...session })
  return new ApiClient('https://api.tavo.test', send, { keep: async () => {}, read: async () => undefined })
}

/** What the caller gets, and after how many seconds. */
async function outcome(asked: Promise<unknown>) {
  const start = Date.now()
  const result = asked.then(
    value => value,
    error => (error instanceof ApiException ? (error.statusCode ?? 'no answer') : error),
  )
  await vi.runAllTimersAsync()
  return [await result, (Date.now() - start) / 1000]
}

test.each<[string, Reply[], unknown, number]>([
  ['a good answer', [good], 'p1', 1],
  ['a passing fault', [503, 502, 504, good], 'p1', 4],
  ['a fault that stays', [503], 503, 5],
  ['a lost connection', ['lost', good], 'p1', 2],
  ['no connection', ['lost'], 'no answer', 5],
  ['silence', ['silence', good], 'p1', 2],
  ['a refusal', [404], 404, 1],
  ['too many requests', [429], 429, 1],
  ['a failing service', [500], 500, 1],
  ['a repeat while the first still runs', [inProgress, good], 'p1', 2],
  ['a short wish to wait', [later('10'), good], 'p1', 2],
  ['a long wish to wait', [later('45'), good], 503, 1],
  ['an unreadable wish to wait', [later('5, 10'), good], 503, 1],
  ['the login page of a hotel', [{ body: '<html>' }], 'no answer', 1],
])('%s', async (_, replies, result, requests) => {
  const network = ScriptedNetwork.inTurn(...replies)
  expect(await outcome(clientOf(network).getObject(path`/posts/p1`, readId))).toEqual([
    result,
    expect.anything(),
  ])
  expect(network.requests).toHaveLength(requests)
})
