/*
 * Sets up the hooks that requests under one prefix pass through, and the shape of their error
 * answers. On arrival a request has its headers, app version and bearer token checked, which fills
 * in memberId and loginId. Once the body is parsed, keepAnswers looks for an earlier write under
 * the same idempotency key and replays its answer. On the way out, a new answer is stored first,
 * and then addressed and compressed, so the order in which the two onSend hooks are registered
 * matters.
 */
import { promisify } from 'node:util'
import { gzip } from 'node:zlib'
import type { FastifyInstance, FastifyReply, FastifyRequest } from 'fastify'
import type { World } from '../world'
import { uuidPattern } from './checks'
import { pathOf } from './faults'
import { Refusal } from './refusal'

declare module 'fastify' {
  interface FastifyContextConfig {
    /** true: needs no bearer token, and looks at none. 'unless signed in': takes requests with and without one. */
    open?: boolean | 'unless signed in'
  }
  interface FastifyRequest {
    /** Who asks; empty for open requests. */
    memberId: string
    /** The device from which they ask. */
    loginId: string
  }
}

const expectedHeaders = {
  'x-request-id': uuidPattern,
  'x-app-platform': /^(android|ios)$/,
  'x-app-version': /^\d+\.\d+\.\d+$/,
  'x-tavo-live-backgrounds': /^2$/,
  'accept-language': /^(en|ru)$/,
}

/** The app, a page in a browser, has to send every header; a tool does as it likes. */
function checkHeaders({ headers, method }: FastifyRequest) {
  if (headers['sec-fetch-site'] === undefined) return
  const expected = Object.entries(expectedHeaders)
  // Object.entries gave a fresh array, so this push leaves expectedHeaders as it is for other
  // requests.
  if (method === 'POST' || method === 'PATCH') expected.push(['idempotency-key', /^[\w.:-]{8,100}$/])
  // A header that was not sent is tested as an empty string, which none of the patterns accept.
  const wrong = expected.find(([name, pattern]) => !pattern.test(String(headers[name] ?? '')))
  if (wrong) throw new Refusal(400, 'invalid_headers', {}, `${wrong[0]} is missing or malformed`)
}

/**
 * Compares as numbers at the first part that differs: 1.9.0 against 1.10.0 differs at index 1, and
 * 9 < 10 makes it older, where a comparison of text would say the opposite. Equal versions give
 * index -1 and are not older.
 */
function isOlder(version: string, than: string) {
  const [own, other] = [version, than].map(each => each.split('.').map(Number))
  const index = own!.findIndex((each, at) => each !== other![at])
  return index >= 0 && own![index]! < (other![index] ?? 0)
}

export type Language = 'en' | 'ru'

export function languageOf(request: FastifyRequest): Language {
  return request.headers['accept-language']?.startsWith('ru') ? 'ru' : 'en'
}

/**
 * Without an answer, the first request under this key is still being worked on.
 */
interface Kept {
  fingerprint: string
  answer?: { status: number; type: unknown; payload: unknown }
}

/** A write whose answer was lost comes again under the same key, and must not take effect twice. */
function keepAnswers(v1: FastifyInstance) {
  const kept = new Map<string, Kept>()
  // Marks the requests that own their entry in kept. A replayed or refused repeat is not in here,
  // so its reply neither overwrites nor deletes the stored answer.
  const running = new WeakMap<FastifyRequest, string>()

  v1.addHook('preHandler', async (request, reply) => {
    const given = request.headers['idempotency-key']
    if (given === undefined || (request.method !== 'POST' && request.method !== 'PATCH')) return
    // The member is part of the key, so two members who happen to send the same key do not meet.
    const key = `${request.memberId} ${given}`
    const fingerprint = JSON.stringify([request.method, request.url, request.body])
    const known = kept.get(key)
    if (!known) {
      // Entered before the handler runs and with no await since the lookup, so a repeat that
      // arrives meanwhile finds the entry and gets a 409 instead of running the write a second
      // time.
      kept.set(key, { fingerprint })
      running.set(request, key)
      return
    }
    if (known.fingerprint !== fingerprint)
      throw new Refusal(422, 'idempotency_key_reused', {}, 'This idempotency key belongs to another request')
    if (!known.answer) throw new Refusal(409, 'request_in_progress')
    const { status, type, payload } = known.answer
    return reply.code(status).header('content-type', type).send(payload)
  })

  // A refusal changed nothing: the same request may be judged anew.
  v1.addHook('onSend', async (request, reply, payload) => {
    const key = running.get(request)
    if (key === undefined) return
    if (reply.statusCode >= 300) kept.delete(key)
    else kept.get(key)!.answer = { status: reply.statusCode, type: reply.getHeader('content-type'), payload }
  })
}

/**
 * A Refusal brings its own status and body. Other errors with a statusCode below 500, such as
 * Fastify's own for a malformed body, keep that status; the rest are logged and answered with 500,
 * even if they carried, say, 503.
 */
export function answerErrors(error: unknown, request: FastifyRequest, reply: FastifyReply) {
  if (error instanceof Refusal) return reply.code(error.status).send(error.body)
  const status = error instanceof Error && 'statusCode' in error ? Number(error.statusCode) : 500
  const message = error instanceof Error ? error.message : String(error)
  if (status < 500) return reply.code(status).send({ code: 'invalid_request', message })
  console.error(`${request.method} ${pathOf(request)} failed`, error)
  return reply.code(500).send({ code: 'internal', message })
}

/** Answers what no route below this prefix has taken, or it would get the app's page. */
export function refuseUnknown(scope: FastifyInstance) {
  scope.all('/*', { config: { open: true } }, async () => {
    throw new Refusal(404, 'not_found')
  })
}

/** What holds for every request under "/v1". */
export function conventions(v1: FastifyInstance, { config, logins, storage }: World) {
  v1.decorateRequest('memberId', '')
  v1.decorateRequest('loginId', '')
  v1.addHook('onRequest', async (request, reply) => {
    const { headers, id } = request
    // Set before the checks, so that a refusal carries these headers too.
    reply.header('x-request-id', headers['x-request-id'] ?? id).header('cache-control', 'no-store')
    checkHeaders(request)
    const version = headers['x-app-version']
    if (typeof version === 'string' && isOlder(version, config.rules.updates.minVersion))
      throw new Refusal(426, 'update_required')
    const { open } = request.routeOptions.config
    // Leaves memberId and loginId empty. With 'unless signed in', a request that does send an
    // authorization header goes on to the check, and a bad token gets a 401 rather than being
    // treated as absent.
    if (open === true || (open && headers.authorization === undefined)) return
    const holder = logins.holderOf(headers.authorization?.match(/^Bearer (.+)$/)?.[1] ?? '')
    if (!holder) throw new Refusal(401, 'unauthorized')
    Object.assign(request, holder)
  })
  // Has to come before the hook below: the kept payload is then the plain one, and each replay is
  // addressed and compressed for the headers of the request that asks now.
  keepAnswers(v1)
  v1.addHook('onSend', async ({ headers }, reply, payload) => {
    // Streams, buffers and empty answers pass through untouched.
    if (typeof payload !== 'string') return payload
    const told = storage.addressed(payload, headers)
    if (told.length <= 1000 || !headers['accept-encoding']?.includes('gzip')) return told
    reply.header('content-encoding', 'gzip').header('vary', 'accept-encoding')
    return promisify(gzip)(told)
  })
}
