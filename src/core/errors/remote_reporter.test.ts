import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { createScope } from '@/platform/container/container'
import { fetchProvider } from '@/platform/http/fetch_transport'
import { HttpFailure, type Send } from '@/platform/http/http'
import { ApiException } from '../network/api_exception'
import { FailedAttempt, trace } from '../network/steps/trace'
import { remoteReporter } from './remote_reporter'
import { type ErrorReporter, replaceReporter } from './reporter'
import { scrubEvent } from './scrub'
import { startErrorReports } from './start_error_reports'

const secret = 'eyJhbGciOiJIUzI1NiJ9.eyJzdWIiOiJhbm5hIn0.c2lnbmF0dXJl'

const received: string[] = []
const receiver = createServer(async (request, response) => {
  const body = Buffer.concat(await request.toArray()).toString()
  if (request.url?.startsWith('/api/')) received.push(body)
  response.end('{}')
})
let origin: string
let address: string
let reporter: ErrorReporter

beforeAll(async () => {
  await new Promise<void>(ready => receiver.listen(0, '127.0.0.1', ready))
  const { port } = receiver.address() as AddressInfo
  origin = `http://127.0.0.1:${port}`
  vi.spyOn(Math, 'random').mockReturnValue(0) // every trace is drawn
  address = `http://key@127.0.0.1:${port}/1`
  reporter = remoteReporter(address, '0.7.333')
})
afterAll(() => {
  vi.restoreAllMocks()
  vi.unstubAllGlobals()
  vi.unstubAllEnvs()
  receiver.close()
})

/** What leaves the phone when something is reported. */
async function sent(report: () => void) {
  received.length = 0
  report()
  await vi.waitFor(() => expect(received).not.toEqual([]))
  expect(received.join()).not.toContain(secret)
  return JSON.parse(received[0]!.split('\n')[2]!)
}

test('no secret leaves the phone, wherever it was written', async () => {
  reporter.recordMessage(`next page not loaded: ${origin}/v1/posts?cursor=${secret}`)
  const headers = { authorization: secret }
  const fetch = createScope().read(fetchProvider)
  await fetch(`${origin}/v1/me?token=${secret}`, { method: 'POST', body: secret, headers })

  const cause = new Error(`Bearer ${secret} refused`)
  const failure = new Error(`not loaded: ${origin}/media/1.jpg?sig=${secret}&expires=1`, { cause })
  const event = await sent(() => reporter.reportError(failure, 'photo'))
  expect(event).toMatchObject({
    level: 'error',
    tags: { reason: 'photo' },
    exception: {
      values: [{ value: 'Bearer [secret] refused' }, { value: `not loaded: ${origin}/media/1.jpg` }],
    },
  })
  expect(event.breadcrumbs).toEqual([
    expect.objectContaining({ message: `next page not loaded: ${origin}/v1/posts`, category: 'app' }),
    expect.objectContaining({ data: { method: 'POST', status_code: 200, url: `${origin}/v1/me` } }),
  ])
  await sent(() => reporter.reportError({ code: 7, login: { access: 'a secret too' } }, 'thrown object'))
  expect(received.join()).not.toContain('a secret too')
})

test('no report says which invitation or whose name was in an address', async () => {
  reporter.recordMessage(`not read: ${origin}/v1/profiles/vera.k`)
  const fetch = createScope().read(fetchProvider)
  await fetch(`${origin}/v1/invites/TAVO-GOLD`, {})
  await sent(() => reporter.reportError(new Error('no such place: /users/vera.k/photo'), 'opening'))
  const told = received.join()
  expect(told).toContain('/users/:id/photo')

  const local = replaceReporter(reporter)
  const lost: Send = request => Promise.reject(new HttpFailure('connection', request))
  const invitation = { method: 'GET', url: `${origin}/v1/invites/TAVO-GOLD`, headers: {} }
  await sent(() => void trace(invitation, lost).catch(() => {}))
  await vi.waitFor(() => expect(received.join()).toContain('"transaction":"GET /v1/invites/:id"'))
  replaceReporter(local)
  expect(told + received.join()).not.toMatch(/vera|GOLD/)

  const page = { type: undefined, request: { url: 'https://tavo.test/i/TAVO-GOLD' } }
  expect(scrubEvent(page).request).toEqual({ url: 'https://tavo.test' })
})

test('a report names the member until they sign out', async () => {
  reporter.setIdentity('anna')
  expect(await sent(() => reporter.reportError(new Error('1'), 'a', { fatal: true }))).toMatchObject({
    level: 'fatal',
    user: { id: 'anna' },
  })
  reporter.setIdentity()
  expect((await sent(() => reporter.reportError(new Error('2'), 'a'))).user).toEqual({})
})

test('a refused photo is reported with what was measured', async () => {
  const details = { mediaId: 'm1', reason: 'blurred', problem: 'dimensions', measurements: { width: 9 } }
  const refusal = new ApiException({ statusCode: 422, code: 'media_rejected', details, requestId: 'r1' })
  expect(await sent(() => reporter.reportError(refusal, 'upload'))).toMatchObject({
    tags: {
      reason: 'upload',
      request_id: 'r1',
      http_status: '422',
      api_code: 'media_rejected',
      media_id: 'm1',
      media_problem: 'dimensions',
    },
    contexts: { media: { id: 'm1', reason: 'blurred', problem: 'dimensions', measurements: { width: 9 } } },
  })
})

test('a request of the first moments is traced and reported once the reporter is there', async () => {
  vi.useFakeTimers()
  vi.stubGlobal('addEventListener', () => {})
  vi.stubEnv('VITE_ERROR_REPORT_ADDRESS', address)
  startErrorReports({ apiBase: origin, errorReportAddress: address })
  const lost: Send = request => Promise.reject(new HttpFailure('connection', request))
  const feed = { method: 'GET', url: `${origin}/v1/feed`, headers: { 'x-request-id': 'r0' } }
  await expect(trace(feed, lost)).rejects.toThrow('connection')
  received.length = 0
  await vi.advanceTimersByTimeAsync(2_000)
  vi.useRealTimers()
  await vi.waitFor(() => expect(received).toHaveLength(2))
  expect(received.join()).toContain('"transaction":"GET /v1/feed"')
  expect(received.join()).toContain('"failure_type":"connection"')
})

test('a failed attempt is found from its trace, and the trace by the service', async () => {
  const trace = reporter.traceRequest('GET /v1/posts/:id', 'r2')!
  const [traceId, spanId] = trace.headers['sentry-trace']!.split('-')
  const transaction = await sent(() => trace.end('timeout'))
  expect(transaction).toMatchObject({
    transaction: 'GET /v1/posts/:id',
    contexts: {
      trace: {
        trace_id: traceId,
        span_id: spanId,
        op: 'http.client',
        status: 'deadline_exceeded',
        data: { request_id: 'r2' },
      },
    },
  })

  const request = {
    method: 'GET',
    url: `${origin}/v1/posts/1`,
    headers: { ...trace.headers, 'x-request-id': 'r2' },
  }
  for (const repeats of [0, 1]) {
    const failure = new FailedAttempt(
      'GET /v1/posts/:id',
      new HttpFailure('timeout', { ...request, repeats }),
    )
    expect(await sent(() => reporter.reportError(failure, 'request'))).toMatchObject({
      tags: {
        request_id: 'r2',
        failure_type: 'timeout',
        retry_attempt: `${repeats}`,
        retry_mode: 'automatic',
      },
      contexts: { trace: { trace_id: traceId, span_id: spanId } },
    })
  }
})
