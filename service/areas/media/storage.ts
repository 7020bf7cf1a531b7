import { createHmac, randomBytes, timingSafeEqual } from 'node:crypto'
import { readFile } from 'node:fs/promises'
import type { IncomingHttpHeaders } from 'node:http'
import { basename, dirname } from 'node:path'
import fastifyStatic from '@fastify/static'
import type { FastifyInstance, FastifyReply } from 'fastify'
import { Refusal } from '../../kit/refusal'

/** A file on the disk that came with the world, an upload in memory, or one that is made when somebody asks for it. */
type StoredFile = { mimeType: string } & (
  | { path: string }
  | { content: Buffer }
  | { make: () => Promise<Buffer> }
)

/** The sound of a published video, for others to lay under their own. */
interface Sound {
  file: StoredFile
  durationMs: number
}

export interface Media {
  id: string
  kind: 'IMAGE' | 'VIDEO' | 'AUDIO'
  file: StoredFile
  thumbnail?: StoredFile
  width?: number
  height?: number
  blurhash?: string
  durationMs?: number
  waveform?: number[]
  sound?: Sound
  /** Who may learn its address. Absent: every member. */
  mayRead?: (memberId: string) => boolean
  /** Somebody has reported it: it stays for the moderators, even if its owner removes it. */
  isEvidence?: true
}

function amzDate(time: number) {
  return new Date(time).toISOString().replace(/[-:]|\.\d+/g, '')
}

/** Photos, videos and sounds, read from signed addresses that stop working after a while. */
export class Storage {
  readonly #media = new Map<string, Media>()
  #key = randomBytes(32)
  /** How long an address works. */
  lifeSeconds = 3600
  /** Where this storage is reached; known once the service listens. */
  origin = ''

  add(media: Media) {
    this.#media.set(media.id, media)
    return media
  }

  find(id: string) {
    return this.#media.get(id)
  }

  /** Only these members learn the address of the medium, whatever else shows it later. */
  showOnlyTo(id: string, mayRead: (memberId: string) => boolean) {
    const media = this.#media.get(id)
    if (media) media.mayRead ??= mayRead
  }

  /** Its addresses lead nowhere from now on. */
  remove(id: string) {
    if (!this.#media.get(id)?.isEvidence) this.#media.delete(id)
  }

  /** Whatever address was given out stops working now. */
  expireAddresses() {
    this.#key = randomBytes(32)
  }

  #sign(path: string, date: string, expires: string) {
    return createHmac('sha256', this.#key).update(`${path}\n${date}\n${expires}`).digest('hex')
  }

  /** An address stays the same for a quarter of its life, so that unchanged records stay equal in each answer. */
  address(path: string) {
    const step = Math.max((this.lifeSeconds * 1000) / 4, 1000)
    const date = amzDate(Math.floor(Date.now() / step) * step)
    const query = new URLSearchParams({
      'X-Amz-Date': date,
      'X-Amz-Expires': String(this.lifeSeconds),
      'X-Amz-Signature': this.#sign(path, date, String(this.lifeSeconds)),
    })
    return `${this.origin}${path}?${query}`
  }

  thumbnailAddress(id: string) {
    return this.address(`/media/${id}${this.#media.get(id)?.thumbnail ? '/thumbnail' : ''}`)
  }

  record(id: string) {
    const { kind, thumbnail, width, height, blurhash, durationMs, waveform, sound } = this.#media.get(id)!
    const url = this.address(`/media/${id}`)
    return {
      id,
      kind,
      url,
      expiresAt: new Date(expiryOf(new URL(url))).toISOString(),
      ...(width !== undefined && { width, height }),
      ...(blurhash && { blurhash }),
      ...(thumbnail && { thumbnailUrl: this.thumbnailAddress(id) }),
      ...(durationMs !== undefined && { durationMs }),
      ...(waveform && { waveform }),
      ...(sound && { soundDurationMs: sound.durationMs }),
    }
  }

  /**
   * What is told to whoever sent these headers. They may have come by another name (localhost, a tunnel), and their page
   * loads nothing from anywhere else.
   */
  addressed(text: string, { host, 'x-forwarded-proto': protocol = 'http' }: IncomingHttpHeaders) {
    return text.replaceAll(this.origin, `${protocol}://${host}`)
  }

  checkSignature(address: string) {
    const url = new URL(address, this.origin)
    const given = Buffer.from(url.searchParams.get('X-Amz-Signature') ?? '', 'hex')
    const date = url.searchParams.get('X-Amz-Date') ?? ''
    const right = Buffer.from(
      this.#sign(url.pathname, date, url.searchParams.get('X-Amz-Expires') ?? ''),
      'hex',
    )
    if (given.length !== right.length || !timingSafeEqual(given, right) || Date.now() >= expiryOf(url))
      throw new Refusal(403, 'access_denied', {}, 'This address is unsigned or has expired')
  }
}

function expiryOf({ searchParams }: URL) {
  const date = searchParams.get('X-Amz-Date')!.replace(/^(....)(..)(..)T(..)(..)(..)Z$/, '$1-$2-$3T$4:$5:$6Z')
  return Date.parse(date) + Number(searchParams.get('X-Amz-Expires')) * 1000
}

/** Storage is another party to the browser: pages may read it from anywhere, also what it says of an error. */
export function openToPages(app: FastifyInstance) {
  app.addHook('onRequest', async (request, reply) => {
    if (!request.url.startsWith('/media/')) return
    reply
      .header('access-control-allow-origin', '*')
      .header('access-control-allow-methods', 'GET, HEAD, PUT')
      .header('access-control-allow-headers', '*')
      .header('access-control-expose-headers', 'content-range, content-length, etag')
      .header('cross-origin-resource-policy', 'cross-origin')
      .header('x-content-type-options', 'nosniff')
  })
}

export async function contentOf(file: StoredFile): Promise<Buffer> {
  if ('make' in file) return file.make()
  return 'content' in file ? file.content : readFile(file.path)
}

export async function storageRoutes(app: FastifyInstance, storage: Storage) {
  await app.register(fastifyStatic, { root: '/', serve: false })
  app.options('/media/*', async (_, reply) => reply.code(204).send())
  app.get<{ Params: { id: string; part?: string } }>('/media/:id/:part?', async (request, reply) => {
    storage.checkSignature(request.url)
    const media = storage.find(request.params.id)
    const parts: Record<string, StoredFile | undefined> = {
      thumbnail: media?.thumbnail,
      sound: media?.sound?.file,
    }
    const { part } = request.params
    const file = part === undefined ? media?.file : parts[part]
    if (!file) throw new Refusal(404, 'not_found')
    reply.type(file.mimeType).header('cache-control', `private, max-age=${storage.lifeSeconds}`)
    if ('make' in file) return sendBytes(reply, await file.make(), request.headers.range)
    if ('content' in file) return sendBytes(reply, file.content, request.headers.range)
    return reply.sendFile(basename(file.path), dirname(file.path), { cacheControl: false })
  })
}

function sendBytes(reply: FastifyReply, content: Buffer, wanted = '') {
  reply.header('accept-ranges', 'bytes')
  const [, first, last] = /^bytes=(\d*)-(\d*)$/.exec(wanted) ?? []
  if (!first && !last) return reply.send(content)
  const start = first ? Number(first) : Math.max(content.length - Number(last), 0)
  const end = Math.min(first && last ? Number(last) + 1 : content.length, content.length)
  if (start >= end) return reply.code(416).header('content-range', `bytes */${content.length}`).send()
  reply.code(206).header('content-range', `bytes ${start}-${end - 1}/${content.length}`)
  return reply.send(content.subarray(start, end))
}
