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

/** What large audiences watch: a prepared clip, over and over. Nothing runs for it: what is there follows from the time. */
export class Playlists {
  #stoppedAt: number | undefined

  constructor(private readonly world: World) {}

  /** They no longer grow, as when the line of a host is dead. What would have come meanwhile is lost. */
  setStopped(isStopped: boolean) {
    this.#stoppedAt = isStopped ? Date.now() : undefined
  }

  addressOf({ id }: Stream) {
    return this.world.storage.address(`/media/live/${id}/list.m3u8`)
  }

  async of(streamId: string) {
    const stream = this.world.part(Streams).find(streamId)
    if (!stream) throw new Refusal(404, 'not_found')
    const film = await open(this.world.part(Performances).talkOf(stream).film)
    const until = Math.min(Date.now(), this.#stoppedAt ?? Date.now(), stream.endedAt ?? Date.now())
    // The first who joins finds a full window.
    const next = windowSize + Math.floor((until - stream.startedAt!) / 1000 / film.pieceSeconds)
    return { stream, film, next }
  }

  /** What a player reads first. It leads to a playlist of the viewer's own, whose times begin now. */
  async welcome(streamId: string) {
    const { film, next } = await this.of(streamId)
    const list = this.#address(streamId, next - windowSize, 'list.m3u8')
    return `#EXTM3U\n#EXT-X-STREAM-INF:BANDWIDTH=400000,CODECS="${film.codecs}"\n${list}\n`
  }

  async list(streamId: string, joinedAt: number) {
    const { stream, film, next } = await this.of(streamId)
    const { length, pieceSeconds } = film
    const first = next - windowSize
    const lines = [
      '#EXTM3U',
      '#EXT-X-VERSION:7',
      `#EXT-X-TARGETDURATION:${pieceSeconds}`,
      `#EXT-X-MEDIA-SEQUENCE:${first}`,
      `#EXT-X-DISCONTINUITY-SEQUENCE:${Math.floor(first / length)}`,
      '#EXT-X-INDEPENDENT-SEGMENTS',
      `#EXT-X-MAP:URI="${this.#address(streamId, joinedAt, 'head.mp4')}"`,
    ]
    for (let number = first; number < next; number++) {
      // The seam: the film begins again.
      if (number > first && number % length === 0) lines.push('#EXT-X-DISCONTINUITY')
      lines.push(`#EXTINF:${pieceSeconds},`, this.#address(streamId, joinedAt, `${number}.mp4`))
    }
    if (stream.endedAt) lines.push('#EXT-X-ENDLIST')
    return `${lines.join('\n')}\n`
  }

  async piece(streamId: string, joinedAt: number, name: string) {
    const { film, next } = await this.of(streamId)
    if (name === 'head') return (await film.piece(joinedAt, joinedAt)).head
    const number = Number(name)
    // Pieces stay for a while after they have left the window.
    if (!(number < next && number >= next - 2 * windowSize)) throw new Refusal(404, 'not_found')
    return (await film.piece(number, joinedAt)).content
  }

  #address(streamId: string, joinedAt: number, file: string) {
    return this.world.storage.address(`/media/live/${streamId}/${joinedAt}/${file}`)
  }
}

interface Piece {
  Params: { id: string; joinedAt: string; name: string }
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
  app.get<Piece>('/media/live/:id/list.m3u8', async (request, reply) => {
    storage.checkSignature(request.url)
    return sendList(request, reply, await playlists.welcome(request.params.id))
  })
  app.get<Piece>('/media/live/:id/:joinedAt/list.m3u8', async (request, reply) => {
    storage.checkSignature(request.url)
    const { id, joinedAt } = request.params
    return sendList(request, reply, await playlists.list(id, Number(joinedAt)))
  })
  app.get<Piece>('/media/live/:id/:joinedAt/:name.mp4', async (request, reply) => {
    storage.checkSignature(request.url)
    const { id, joinedAt, name } = request.params
    const content = await playlists.piece(id, Number(joinedAt), name)
    return reply
      .type('video/mp4')
      .header('cache-control', `private, max-age=${storage.lifeSeconds}`)
      .send(content)
  })
}
