import { fileURLToPath } from 'node:url'
import type { FastifyInstance, FastifyReply, FastifyRequest } from 'fastify'
import { Refusal } from '../../kit/refusal'
import type { World } from '../../world'
import { Film } from './film'
import { Performances } from './performances'
import { type Stream, Streams } from './streams'

/** Players begin three pieces before the end; the rest is for who falls behind. */
const windowSize = 6

const films = new Map<string, Promise<Film>>()

function open(path: string) {
  const film = films.get(path) ?? Film.open(fileURLToPath(new URL(`../../content/${path}`, import.meta.url)))
  films.set(path, film)
  return film
}

interface Ticket {
  /** Of the stream. */
  readonly id: string
  readonly viewerId: string
}

/** What large audiences watch: a prepared clip, over and over. Nothing runs for it: what is there follows from the time. */
export class Playlists {
  #stoppedAt: number | undefined

  constructor(private readonly world: World) {}

  /** Stopped playlists no longer grow, as when the line of a host is dead. What would have come meanwhile is lost. */
  setStopped(isStopped: boolean) {
    this.#stoppedAt = isStopped ? Date.now() : undefined
  }

  /** An address for one viewer, which leads nowhere once they are turned out. */
  addressOf({ id }: Stream, viewerId: string) {
    return this.world.storage.address(`/media/live/${id}/${viewerId}/list.m3u8`)
  }

  async of({ id, viewerId }: Ticket) {
    const stream = this.world.part(Streams).seenBy(viewerId, id)
    const film = await open(this.world.part(Performances).talkOf(stream).film)
    const until = Math.min(Date.now(), this.#stoppedAt ?? Date.now(), stream.endedAt ?? Date.now())
    // Counts as if the film had run for a while before: the first who joins finds a full window.
    const next = windowSize + Math.floor((until - stream.startedAt!) / 1000 / film.pieceSeconds)
    return { stream, film, next }
  }

  /** What a player reads first. It leads to a playlist of the viewer's own, whose times begin now. */
  async welcome(ticket: Ticket) {
    const { film, next } = await this.of(ticket)
    const list = this.#address(ticket, next - windowSize, 'list.m3u8')
    return `#EXTM3U\n#EXT-X-STREAM-INF:BANDWIDTH=400000,CODECS="${film.codecs}"\n${list}\n`
  }

  async list(ticket: Ticket, joinedAt: number) {
    const { stream, film, next } = await this.of(ticket)
    const { length, pieceSeconds } = film
    const first = next - windowSize
    const lines = [
      '#EXTM3U',
      '#EXT-X-VERSION:7',
      `#EXT-X-TARGETDURATION:${pieceSeconds}`,
      `#EXT-X-MEDIA-SEQUENCE:${first}`,
      `#EXT-X-DISCONTINUITY-SEQUENCE:${Math.floor(first / length)}`,
      '#EXT-X-INDEPENDENT-SEGMENTS',
      `#EXT-X-MAP:URI="${this.#address(ticket, joinedAt, 'head.mp4')}"`,
    ]
    for (let number = first; number < next; number++) {
      // The seam: the film begins again.
      if (number > first && number % length === 0) lines.push('#EXT-X-DISCONTINUITY')
      lines.push(`#EXTINF:${pieceSeconds},`, this.#address(ticket, joinedAt, `${number}.mp4`))
    }
    if (stream.endedAt) lines.push('#EXT-X-ENDLIST')
    return `${lines.join('\n')}\n`
  }

  async piece(ticket: Ticket, joinedAt: number, name: string) {
    const { film, next } = await this.of(ticket)
    if (name === 'head') return (await film.piece(joinedAt, joinedAt)).head
    const number = Number(name)
    // Pieces stay for a while after they have left the window.
    if (!(number < next && number >= next - 2 * windowSize)) throw new Refusal(404, 'not_found')
    return (await film.piece(number, joinedAt)).content
  }

  #address({ id, viewerId }: Ticket, joinedAt: number, file: string) {
    return this.world.storage.address(`/media/live/${id}/${viewerId}/${joinedAt}/${file}`)
  }
}

interface Piece {
  Params: Ticket & { joinedAt: string; name: string }
}

/** Signed as all media are: players send none of the app's headers. */
export function playlistRoutes(app: FastifyInstance, world: World) {
  const { storage } = world
  const playlists = world.part(Playlists)
  const sendList = (request: FastifyRequest, reply: FastifyReply, list: string) =>
    reply
      .type('application/vnd.apple.mpegurl')
      .header('cache-control', 'no-store')
      .send(storage.addressed(list, request.headers))
  app.get<Piece>('/media/live/:id/:viewerId/list.m3u8', async (request, reply) => {
    storage.checkSignature(request.url)
    return sendList(request, reply, await playlists.welcome(request.params))
  })
  app.get<Piece>('/media/live/:id/:viewerId/:joinedAt/list.m3u8', async (request, reply) => {
    storage.checkSignature(request.url)
    const { params } = request
    return sendList(request, reply, await playlists.list(params, Number(params.joinedAt)))
  })
  app.get<Piece>('/media/live/:id/:viewerId/:joinedAt/:name.mp4', async (request, reply) => {
    storage.checkSignature(request.url)
    const { params } = request
    const content = await playlists.piece(params, Number(params.joinedAt), params.name)
    return reply
      .type('video/mp4')
      .header('cache-control', `private, max-age=${storage.lifeSeconds}`)
      .send(content)
  })
}
