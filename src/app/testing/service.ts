import { once } from 'node:events'
import { MessageChannel, receiveMessageOnPort, Worker } from 'node:worker_threads'
import { type Login, loginOf } from '@/core/auth/login'
import { HttpFailure, type Send } from '@/platform/http/http'
import type { Reply, SentRequest } from '@/platform/http/scripted_network'
import { wait } from '@/platform/time/timers'
import type { Answered, Asked } from '../../../service/thread'

const answered = new Int32Array(new SharedArrayBuffer(4))
const { port1: line, port2: port } = new MessageChannel()
let thread: Worker | undefined

/** Starts the local service beside the test. */
export async function openService() {
  const address = new URL('../../../service/thread.mjs', import.meta.url)
  thread = new Worker(address, { workerData: { port, answered }, transferList: [port] })
  await once(thread, 'message')
}

export async function closeService() {
  line.close()
  await thread?.terminate()
}

/** Much longer than any answer takes: it ends what hangs. */
const patience = 60_000

/** While the service works, nothing else happens here: so a run takes the same course each time. */
function ask(request: Asked): Answered {
  Atomics.store(answered, 0, 0)
  line.postMessage(request)
  // The call that told of the last answer may come only now.
  while (Atomics.load(answered, 0) === 0)
    if (Atomics.wait(answered, 0, 0, patience) === 'timed-out') throw new Error(`No answer: ${request.url}`)
  return receiveMessageOnPort(line)!.message
}

export type Fault = 'lost before' | 'lost after' | 'busy' | 'refused'

export interface Member {
  readonly id: string
  readonly name: string
  readonly accessToken: string
}

// biome-ignore lint/suspicious/noExplicitAny: What the service answers is read as the test needs it.
type Found = any

/** The phones of one run have a clock that may go wrong; that of the service never does. */
let lastTime = Date.now()

/** The road to the service in one run, with what goes wrong on it. */
export class Service {
  readonly faults: Fault[] = []
  isThere = true
  /** What has taken effect. A repeat gets the same answer, and is not refused. */
  readonly #done = new Set<string>()
  readonly #logins = new Map<string, string[]>()
  readonly endedLogins = new Set<string>()
  readonly #started = lastTime - performance.now()

  get now() {
    lastTime = Math.floor(this.#started + performance.now())
    return lastTime
  }

  control = (method: 'POST' | 'DELETE', what: string, payload: object = {}): Found =>
    this.#read({ method, url: `/control/${what}`, payload })

  as = ({ accessToken }: Member, method: 'GET' | 'POST', path: string, payload?: object): Found =>
    this.#read({
      method,
      url: `/v1/${path}`,
      headers: { authorization: `Bearer ${accessToken}` },
      ...(payload && { payload }),
    })

  #read(request: Omit<Asked, 'now'>) {
    const { status, text } = ask({ now: this.now, ...request })
    if (status >= 300) throw new Error(`${request.method} ${request.url}: ${status} ${text}`)
    return JSON.parse(text)
  }

  join = (name: string, fields: object = {}): Member => ({
    ...this.control('POST', 'members', { displayName: name, ...fields }),
    name,
  })

  /** Everything on a list, the newest first. */
  list(as: Member, path: string, next = 'cursor'): Found[] {
    const items: Found[] = []
    for (let cursor: string | null = ''; cursor !== null; ) {
      const page = this.as(as, 'GET', cursor ? `${path}?${next}=${encodeURIComponent(cursor)}` : path)
      items.push(...page.items)
      cursor = page.nextCursor ?? null
    }
    return items
  }

  file = (url: string) => ask({ now: this.now, method: 'GET', url: pathOf(url) }).text

  /** Lets somebody in on a phone. */
  loginOf({ id, username }: Member & { username?: string }): Login {
    const tokens = this.control('POST', 'logins', { username: username ?? id })
    this.#logins.set(id, [...(this.#logins.get(id) ?? []), tokens.refreshToken])
    return loginOf(tokens)
  }

  /** Ends what somebody's phones have, and no other login. */
  endLogin({ id }: Member) {
    this.endedLogins.add(id)
    for (const refreshToken of this.#logins.get(id) ?? [])
      this.#read({ method: 'POST', url: '/v1/auth/logout', payload: { refreshToken } })
  }

  readonly answer = async ({ method, url, headers, body }: SentRequest): Promise<Reply> => {
    await wait(15)
    const path = pathOf(url)
    const isThing = method !== 'GET' && !/^\/v1\/(auth|media|presence|push)/.test(path)
    const fault = isThing ? this.faults.shift() : undefined
    if (!this.isThere || fault === 'lost before') return 'lost'
    if (fault === 'busy') return 503
    const { clientMessageId, id = clientMessageId } = (body ?? {}) as Record<string, string>
    const key = [method, path, id ?? headers.get('idempotency-key') ?? JSON.stringify(body)].join(' ')
    if (fault === 'refused' && method !== 'DELETE' && !this.#done.has(key))
      return { status: 422, body: { code: 'refused' } }
    const reply = this.#pass(method, path, Object.fromEntries(headers), body as object)
    if (Number(reply.status) < 300) this.#done.add(key)
    await wait(15)
    return fault === 'lost after' ? 'lost' : reply
  }

  /** Takes a file. */
  readonly receive: Send = async request => {
    const file = Buffer.from(await (request.body as Blob).arrayBuffer())
    await wait(20)
    if (!this.isThere) throw new HttpFailure('connection', request)
    const {
      status,
      headers,
      body: text,
    } = this.#pass(request.method, pathOf(request.url), request.headers, file)
    return { request, status, headers: new Headers(headers), text }
  }

  #pass(method: string, url: string, headers: Readonly<Record<string, string>>, payload?: object) {
    const request = { now: this.now, method, url, headers, ...(payload && { payload }) }
    const { text: body, ...answer } = ask(request as Asked)
    return { ...answer, body, headers: { date: new Date(this.now).toUTCString() } }
  }
}

function pathOf(url: string) {
  const { pathname, search } = new URL(url, 'https://tavo.test')
  return pathname + search
}
