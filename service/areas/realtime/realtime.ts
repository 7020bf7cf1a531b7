import type { Server as HttpServer } from 'node:http'
import type { FastifyInstance } from 'fastify'
import { type Socket, Server as SocketServer } from 'socket.io'
import { expect, flag, integer, object, optional, record, text, uuid } from '../../kit/checks'
import { Refusal } from '../../kit/refusal'

type Heard = (memberId: string, payload: unknown, socket: Socket) => unknown

/** One connection for each signed-in phone, over which news arrive by name. */
export class Realtime {
  readonly #events = new Map<string, Heard>()
  readonly #refusals = new Map<string | undefined, number>()
  #server: SocketServer | undefined

  constructor(
    private readonly memberOf: (token: string) => string | undefined,
    private readonly tell: (line: string) => void,
  ) {}

  /** Answers an event of the app; what `heard` gives back is the acknowledgement, if one is awaited. */
  on(name: string, heard: Heard) {
    this.#events.set(name, heard)
  }

  emit(memberId: string, name: string, payload: object = {}) {
    this.#server?.to(memberId).emit(name, payload)
  }

  socketsOf(memberId: string | undefined): Socket[] {
    const all = [...(this.#server?.sockets.sockets.values() ?? [])]
    return all.filter(each => memberId === undefined || each.data.memberId === memberId)
  }

  refuse(memberId: string | undefined, times: number) {
    this.#refusals.set(memberId, times)
  }

  #isRefused(memberId: string | undefined) {
    for (const key of [memberId, undefined]) {
      const left = this.#refusals.get(key) ?? 0
      if (left > 0) {
        this.#refusals.set(key, left - 1)
        return true
      }
    }
    return false
  }

  listen(http: HttpServer) {
    const server = new SocketServer(http, { path: '/ws', transports: ['websocket'], serveClient: false })
    this.#server = server

    server.use((socket, next) => {
      const { token } = socket.handshake.auth
      const memberId = typeof token === 'string' ? this.memberOf(token) : undefined
      if (memberId && !this.#isRefused(memberId)) {
        socket.data.memberId = memberId
        return next()
      }
      next(Object.assign(new Error('unauthorized'), { data: { message: 'unauthorized' } }))
    })

    server.on('connection', socket => {
      const { memberId } = socket.data
      socket.join(memberId)
      socket.on('disconnect', () => this.#hear('disconnect', socket, undefined))
      socket.onAny((name: string, payload: unknown, acknowledge?: (answer: unknown) => void) =>
        this.#hear(name, socket, payload, acknowledge),
      )
      this.#hear('connect', socket, undefined)
    })
  }

  #hear(name: string, socket: Socket, payload: unknown, acknowledge?: (answer: unknown) => void) {
    try {
      const heard = this.#events.get(name)
      if (!heard && !['connect', 'disconnect'].includes(name)) throw new Refusal(404, 'unknown_event')
      const answer = heard?.(socket.data.memberId, payload, socket)
      acknowledge?.({ ok: true, ...(typeof answer === 'object' && answer) })
    } catch (error) {
      if (!(error instanceof Refusal)) throw error
      this.tell(`Event ${name} refused: ${error.message}`)
      acknowledge?.({ ok: false, ...error.body })
    }
  }

  async close() {
    await this.#server?.close()
  }
}

const socketsChecks = object({
  memberId: optional(uuid),
  cut: optional(flag),
  goodbye: optional(flag),
  refuse: optional(integer(0)),
})

const eventChecks = object({ memberId: uuid, name: text({ min: 1 }), payload: optional(record) })

export function realtimeControls(control: FastifyInstance, realtime: Realtime) {
  control.post('/sockets', async request => {
    const { memberId, cut, goodbye, refuse } = expect(socketsChecks, request.body)
    if (refuse !== undefined) realtime.refuse(memberId, refuse)
    for (const socket of realtime.socketsOf(memberId)) {
      // A lost line, after which a client comes back by itself, or a farewell of the service, after which it does not.
      if (cut) socket.conn.close()
      if (goodbye) socket.disconnect()
    }
    return {}
  })

  control.post('/events', async request => {
    const { memberId, name, payload } = expect(eventChecks, request.body)
    realtime.emit(memberId, name, payload)
    return { sockets: realtime.socketsOf(memberId).length }
  })
}
