import { Readable } from 'node:stream'
import { setTimeout as after } from 'node:timers/promises'
import type { FastifyInstance, FastifyRequest } from 'fastify'
import { anything, dictionary, expect, integer, object, oneOf, optional, text } from './checks'

const faultChecks = object({
  path: text({ min: 1 }),
  method: optional(text()),
  times: optional(integer(1)),
  delayMs: optional(integer(0, 600_000)),
  status: optional(integer(200, 599)),
  body: optional(anything),
  headers: optional(dictionary(text())),
  drop: optional(oneOf('before', 'after')),
  /** The answer stops after so many bytes, and never ends. */
  stallAfter: optional(integer(0)),
})

const refreshChecks = object({ status: integer(200, 599), body: optional(anything) })

type Fault = ReturnType<typeof faultChecks>

interface Logged {
  time: string
  method: string
  path: string
  query?: string
  headers: FastifyRequest['headers']
  /** null: no answer has left (yet). */
  status: number | null
}

const logLength = 20_000

/**
 * A browser sends a request again by itself, at once, when a kept connection ends without an answer. That is
 * still the same loss; the app's own repeats wait longer than this.
 */
const browserRepeatMs = 200

declare module 'fastify' {
  interface FastifyRequest {
    fault: Fault | null
    logged: Logged | null
  }
}

export function pathOf(request: FastifyRequest) {
  return request.url.split('?', 1)[0]!
}

function identityOf({ method, headers, url }: FastifyRequest) {
  return `${method} ${headers['x-request-id'] ?? url}`
}

function matches(fault: Fault, method: string, path: string) {
  if (fault.method && fault.method.toUpperCase() !== method) return false
  const wanted = fault.path
  return [path, path.replace(/^\/v1(?=\/)/, '')].some(each =>
    wanted.endsWith('*') ? each.startsWith(wanted.slice(0, -1)) : each === wanted,
  )
}

/** Gives the first bytes, and then nothing more. */
function stalling(payload: unknown, bytes: number) {
  const whole =
    payload instanceof Readable ? payload : Readable.from([Buffer.from(payload as string | Buffer)])
  async function* some() {
    let left = bytes
    for await (const piece of whole) {
      yield Buffer.from(piece).subarray(0, left)
      left -= piece.length
      if (left <= 0) await new Promise(() => {})
    }
  }
  return Readable.from(some())
}

/** Writes down every request, and makes the answers late, refused or lost as the controls ask. */
export function misbehave(app: FastifyInstance) {
  let faults: (Fault & { left: number; met?: true })[] = []
  let log: Logged[] = []
  let held = new AbortController()
  const losses = new Map<string, { fault: Fault; at: number }>()

  function take(request: FastifyRequest): Fault | null {
    const path = pathOf(request)
    const id = identityOf(request)
    const loss = losses.get(id)
    losses.delete(id)
    // This is the browser's own repeat of a lost request: it is lost, too, but at once, since that one has waited.
    if (loss && Date.now() - loss.at < browserRepeatMs) return { ...loss.fault, delayMs: 0 }
    const fault = faults.find(each => each.left > 0 && matches(each, request.method, path))
    if (!fault) return null
    fault.left--
    fault.met = true
    return fault
  }

  /** Ends early when the controls call the faults off: a journey can hold an answer as long as it looks. */
  const wait = (ms: number) => after(ms, undefined, { signal: held.signal }).catch(() => {})

  function lose(request: FastifyRequest, fault: Fault) {
    losses.set(identityOf(request), { fault, at: Date.now() })
    request.raw.socket.destroy()
  }

  app.decorateRequest('fault', null)
  app.decorateRequest('logged', null)

  app.addHook('onRequest', async (request, reply) => {
    const [path, query] = request.url.split('?', 2)
    if (path!.startsWith('/control/')) return
    request.logged = {
      time: new Date().toISOString(),
      method: request.method,
      path: path!,
      ...(query !== undefined && { query }),
      headers: request.headers,
      status: null,
    }
    log.push(request.logged)
    if (log.length > logLength) log = log.slice(logLength / 2)

    const fault = (request.fault = take(request))
    if (!fault) return
    if (fault.drop === 'before') {
      await wait(fault.delayMs ?? 0)
      lose(request, fault)
      return reply.hijack()
    }
    if (fault.drop === undefined && (fault.status !== undefined || fault.body !== undefined)) {
      const { status = 200, body = { code: 'asked_for', message: 'A control asked for this answer' } } = fault
      return reply.code(status).send(body)
    }
  })

  // The answer is late, not the work: what comes late is what was true when it was asked.
  app.addHook('onSend', async (request, reply, payload) => {
    const { fault, logged } = request
    if (fault?.delayMs) await wait(fault.delayMs)
    if (fault?.drop) return lose(request, fault)
    if (fault?.headers) reply.headers(fault.headers)
    if (logged) logged.status = reply.statusCode
    return fault?.stallAfter === undefined ? payload : stalling(payload, fault.stallAfter)
  })

  return function controls(control: FastifyInstance) {
    control.post('/faults', async request => {
      const fault = expect(faultChecks, request.body)
      faults.push({ ...fault, left: fault.times ?? Number.POSITIVE_INFINITY })
      return {}
    })
    control.post('/refresh', async request => {
      const { status, body } = expect(refreshChecks, request.body)
      const path = '/v1/auth/refresh'
      faults.unshift({ path, status, ...(body !== undefined && { body }), left: Number.POSITIVE_INFINITY })
      return {}
    })
    control.get('/faults', async () => faults)
    control.delete('/faults', async () => {
      faults = []
      losses.clear()
      held.abort()
      held = new AbortController()
      return {}
    })
    control.get('/requests', async () => log)
    control.delete('/requests', async () => {
      log = []
      return {}
    })
  }
}
