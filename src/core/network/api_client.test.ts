import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createScope, override } from '@/platform/container/container'
import { filesProvider } from '@/platform/files/files'
import { memoryFiles } from '@/platform/files/memory_files'
import { fetchProvider } from '@/platform/http/fetch_transport'
import { type Reply, ScriptedNetwork, type SentRequest } from '@/platform/http/scripted_network'
import { secureStorageProvider } from '@/platform/secure_storage'
import { sessionProvider } from '../auth/session'
import { collectReports, loginFor, MemorySecrets, tokensOf } from '../auth/testing'
import { TokenStorage } from '../auth/token_storage'
import { appConfigProvider } from '../config/app_config'
import type { Json } from '../json'
import { apiClientProvider } from '../providers'
import { ApiException } from './api_exception'
import { path } from './api_path'
import { appOutdatedProvider } from './app_outdated'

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
  await new TokenStorage(secrets).storeLogin(loginFor('anna'), { isCurrent: true })
  const scope = createScope({
    overrides: [
      override(fetchProvider, () => network.fetch),
      override(filesProvider, () => memoryFiles()),
      override(secureStorageProvider, () => secrets),
      override(appConfigProvider, () => ({ apiBase: 'https://tavo.test' })),
    ],
  })
  const session = scope.read(sessionProvider.controller)
  await vi.advanceTimersByTimeAsync(0)
  return { scope, session, api: scope.read(apiClientProvider) }
}

const readId = (json: Json) => json.text('id')

/** What the caller gets: the value, or the status of the refusal. */
async function outcome(asked: Promise<unknown>) {
  const result = asked.catch(error =>
    error instanceof ApiException ? (error.statusCode ?? 'no answer') : Promise.reject(error),
  )
  await vi.runAllTimersAsync()
  return result
}

const good = { body: { id: 'p1' } }
const stillRunning = { status: 409, body: { code: 'request_in_progress' } }
const busy = (retryAfter: string) => ({ status: 503, headers: { 'retry-after': retryAfter } })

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
  expect(waited).toBeGreaterThanOrEqual(seconds * 0.75)
  expect(waited).toBeLessThanOrEqual(Math.max(seconds, 0.625))
})
