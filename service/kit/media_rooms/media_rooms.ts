import { EventEmitter } from 'node:events'
import type { FastifyInstance } from 'fastify'
import type { World } from '../../world'
import type { Upgrade } from '../upgrades'
import type { Hall } from './hall'
import { Pass, type Source } from './pass'
import type { Keeper, RoomNews } from './room'

const path = '/rtc/v1'

/**
 * Rooms in which members hear and see each other. They speak with the media client as its own server does, which can
 * take their place. Nothing of them is loaded before the first member comes.
 */
export class MediaRooms implements Keeper {
  readonly news = new EventEmitter<RoomNews>()
  graceMs = 30_000
  /** By their tokens. */
  readonly #passes = new Map<string, Pass>()
  #hall: Promise<Hall> | undefined

  constructor(private readonly world: World) {}

  /** Where clients find all rooms. */
  get url() {
    return this.world.storage.origin
  }

  /** Lets somebody in until they are removed or the room is deleted. */
  token(room: string, member: string, sends: readonly Source[]): string {
    const pass = new Pass(room, member, sends)
    this.#passes.set(pass.token, pass)
    return pass.token
  }

  /** The passes of all who may enter this room, or are in it. */
  passesTo(room: string): Pass[] {
    return [...this.#passes.values()].filter(each => each.room === room)
  }

  setGrant(room: string, member: string, sends: readonly Source[]) {
    for (const pass of this.#passesOf(room, member)) {
      pass.sends = sends
      pass.participant?.heedPass()
    }
  }

  remove(room: string, member: string) {
    for (const pass of this.#passesOf(room, member)) {
      this.#passes.delete(pass.token)
      pass.participant?.remove()
    }
  }

  /** Removes somebody from the room who goes on at another device. */
  replace(room: string, member: string) {
    for (const pass of this.#passesOf(room, member)) {
      this.#passes.delete(pass.token)
      pass.participant?.replace()
    }
  }

  deleteRoom(room: string) {
    const passes = this.passesTo(room)
    for (const { token } of passes) this.#passes.delete(token)
    passes.find(each => each.participant)?.participant?.room.close()
  }

  /** What members send into this room now. */
  published(room: string): { member: string; source: Source }[] {
    return this.passesTo(room).flatMap(({ member, participant }) =>
      Array.from(participant?.publishing.tracks.values() ?? [], ({ source }) => ({ member, source })),
    )
  }

  #passesOf(room: string, member: string) {
    return this.passesTo(room).filter(each => each.member === member)
  }

  #open(): Promise<Hall> {
    this.#hall ??= import('./hall').then(({ Hall }) => Hall.open(this))
    return this.#hall
  }

  /** Sends a recording in the name of this token's member, until they are removed or the room is deleted. */
  async perform(token: string, path: string, sent: readonly Source[]) {
    const { recordingIn } = await import('./recording')
    const [hall, recording] = await Promise.all([this.#open(), recordingIn(path)])
    const pass = this.#passes.get(token)
    // The service may have ended meanwhile.
    if (pass && this.#hall) hall.perform(pass, recording, sent)
  }

  readonly upgrade: Upgrade = async (request, wire, head) => {
    const hall = await this.#open()
    const { pathname, searchParams } = new URL(request.url!, this.url)
    const pass = this.#passes.get(searchParams.get('access_token') ?? '')
    if (pass?.isCut) wire.destroy()
    else if (pass && pathname === path) hall.enter(pass, searchParams, request, wire, head)
    else wire.end('HTTP/1.1 401 Unauthorized\r\nconnection: close\r\n\r\n')
  }

  /** A client that was not let in asks here why, and gives up or tries again. */
  validation(app: FastifyInstance) {
    app.get<{ Querystring: { access_token?: string } }>(`${path}/validate`, async (request, reply) => {
      const pass = this.#passes.get(request.query.access_token ?? '')
      if (pass?.isCut) {
        request.raw.socket.destroy()
        return reply.hijack()
      }
      return reply
        .header('access-control-allow-origin', '*')
        .code(pass ? 200 : 401)
        .send()
    })
  }

  async close() {
    const hall = this.#hall
    // A service may be ended twice.
    this.#hall = undefined
    ;(await hall)?.close()
  }
}
