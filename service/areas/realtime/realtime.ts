/*
 * Keeps the live connections of signed-in phones and carries named events both ways. An upgrade is
 * handed to an inner server, where the token of the handshake is looked up as a login. A
 * connection that passes becomes a line in the room of all, and its events go to the hearers
 * registered under their name. News for a member go out over the lines which that room has for
 * them. A line ends with its login, and the controls can cut lines, refuse coming connections and
 * send events.
 */
import { createServer } from 'node:http'
import type { FastifyInstance } from 'fastify'
import { type Socket, Server as SocketServer } from 'socket.io'
import { expect, flag, integer, object, optional, record, text, uuid } from '../../kit/checks'
import { Refusal } from '../../kit/refusal'
import type { Upgrade } from '../../kit/upgrades'
import type { World } from '../../world'
import { Line } from './line'
import { Room } from './room'

type Heard = (line: Line, payload: unknown) => object | undefined

/** The lines to the phones of the members, over which news come and go by name. */
export class Realtime {
  /** Everybody who is connected. */
  readonly #all = new Room()
  readonly #hearers = new Map<string, Heard[]>()
  readonly #refusals = new Map<string | undefined, number>()
  /** A server that gets only the upgrades for this area: at the real port, the library would hang up on all others. */
  readonly #door = createServer()
  readonly #server: SocketServer

  constructor(private readonly world: World) {
    const { logins, news } = world
    this.#server = new SocketServer(this.#door, {
      path: '/ws',
      transports: ['websocket'],
      serveClient: false,
    })
    this.#server.use((socket, next) => {
      const { token } = socket.handshake.auth
      const holder = typeof token === 'string' ? logins.holderOf(token) : undefined
      // The token is checked first, so a connection without a valid login uses up none of the
      // refusals.
      if (holder && !this.#isRefused(holder.memberId)) {
        socket.data = holder
        return next()
      }
      next(Object.assign(new Error('unauthorized'), { data: { message: 'unauthorized' } }))
    })
    this.#server.on('connection', socket => this.#welcome(socket))
    news.on('loginEnded', ({ memberId, loginId }) => {
      // linesOf gives a new list, so lines can leave the room while this loop ends them.
      for (const line of this.linesOf(memberId)) if (line.loginId === loginId) line.end()
    })
  }

  readonly upgrade: Upgrade = (...connection) => void this.#door.emit('upgrade', ...connection)

  /** Hears an event of the app. The answers of all who hear it make up the acknowledgement, if the app awaits one. */
  on(name: string, heard: Heard) {
    this.#hearers.set(name, [...(this.#hearers.get(name) ?? []), heard])
  }

  emit(memberId: string, name: string, payload?: object) {
    for (const line of this.linesOf(memberId)) line.emit(name, payload)
  }

  linesOf(memberId: string | undefined): Line[] {
    return memberId === undefined ? this.#all.lines : this.#all.linesOf(memberId)
  }

  /**
   * Replaces the number that was left instead of adding to it; 0 lets connections in again.
   */
  refuse(memberId: string | undefined, times: number) {
    this.#refusals.set(memberId, times)
  }

  /**
   * Uses up the member's own refusals before those for everybody, which are kept under undefined.
   * With 1 for the member and 2 for everybody, their first three attempts fail if nobody else
   * tries meanwhile.
   */
  #isRefused(memberId: string) {
    for (const key of [memberId, undefined]) {
      const left = this.#refusals.get(key) ?? 0
      if (left > 0) {
        this.#refusals.set(key, left - 1)
        return true
      }
    }
    return false
  }

  #welcome(socket: Socket) {
    const { headers } = socket.handshake
    const line = new Line(socket, socket.data, text => this.world.storage.addressed(text, headers))
    // Nothing here takes the line out again: it leaves its rooms by itself when the socket
    // disconnects.
    this.#all.enter(line)
    socket.onAny((name: string, payload: unknown, acknowledge?: (answer: unknown) => void) => {
      try {
        const hearers = this.#hearers.get(name)
        if (!hearers) throw new Refusal(404, 'unknown_event')
        // Called also when the app waits for no acknowledgement.
        const answers = hearers.map(heard => heard(line, payload))
        // Where two answers share a field, the later hearer's wins; a hearer that returns
        // undefined adds nothing.
        acknowledge?.(Object.assign({ ok: true }, ...answers))
      } catch (error) {
        if (!(error instanceof Refusal)) throw error
        this.world.tell(`Event ${name} refused: ${error.message}`)
        acknowledge?.({ ok: false, ...error.body })
      }
    })
  }

  async close() {
    await this.#server.close()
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
    // Set before any line is cut, so that clients which come back at once already meet the
    // refusal.
    if (refuse !== undefined) realtime.refuse(memberId, refuse)
    for (const line of realtime.linesOf(memberId)) {
      if (cut) line.cut()
      if (goodbye) line.end()
    }
    return {}
  })

  control.post('/events', async request => {
    const { memberId, name, payload } = expect(eventChecks, request.body)
    realtime.emit(memberId, name, payload)
    return { sockets: realtime.linesOf(memberId).length }
  })
}
