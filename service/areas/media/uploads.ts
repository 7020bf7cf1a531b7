/*
 * Takes files from members in steps and passes them to the storage once they prove to be what was
 * declared. announce checks the declaration and hands out signed addresses, receive collects the
 * bytes under the names in those addresses, and complete joins, checks and stores them under the
 * same id. Whether the storage knows the id is what tells a finished upload from an open one, and
 * plan, receive, complete and ready all ask for it. Other code then uses photo, shareable or ready
 * to make sure that a medium belongs to the member and is finished.
 */
import { createHash } from 'node:crypto'
import type { FastifyInstance } from 'fastify'
import { expect, integer, object, oneOf, optional, text } from '../../kit/checks'
import { Chance } from '../../kit/random'
import { Refusal } from '../../kit/refusal'
import type { World } from '../../world'
import { Album } from './album'
import { type Measured, measure } from './media_files'
import type { Storage } from './storage'

/**
 * Limits the declared size of a file as well as the body of a single request.
 */
const mostBytes = 512 * 1024 * 1024
const side = integer(1, 16_383)
/** More than that ends the app on phones that draw it, however small the file is. */
export const mostPixels = { IMAGE: 8192 * 6144, VIDEO: 4096 * 2304 }
/** Sound is padded to whole packets: one frame over the limit is nobody's mistake. */
const videoTolerance = 50

/**
 * Looks at each field by itself; announce checks whether the fields fit together.
 */
const declarationChecks = object({
  kind: oneOf('IMAGE', 'VIDEO'),
  mimeType: oneOf('image/webp', 'video/mp4'),
  sizeBytes: integer(1, mostBytes),
  durationMs: optional(integer(1)),
  width: side,
  height: side,
  blurhash: optional(text({ pattern: /^[\w#$%*+,.:;=?@[\]^{|}~-]{6,100}$/ })),
  thumbnail: optional(object({ sizeBytes: integer(1, 1024 * 1024), width: side, height: side })),
  sha256: text({ pattern: /^[0-9a-f]{64}$/ }),
})

type Declaration = ReturnType<typeof declarationChecks>

interface Upload {
  readonly id: string
  readonly ownerId: string
  readonly declared: Declaration
  /**
   * Copied at the announcement, so that a later change of partSizeBytes does not shift the borders
   * of parts already on their way.
   */
  readonly partSize: number
  /** What has arrived, by the names that the addresses end in: the parts' numbers, and "thumbnail". */
  readonly arrived: Map<string, Buffer>
}

function partsOf({ declared, partSize }: Upload) {
  // Numbers start at 1: a file of 12 MiB in parts of 5 MiB gives 1, 2, 3.
  return Array.from({ length: Math.ceil(declared.sizeBytes / partSize) }, (_, index) => index + 1)
}

/** Files on their way from the phones: announced, sent in parts, and looked at before anybody may see them. */
export class Uploads {
  /**
   * Uploads stay here after completion, because the owner and the declaration are still asked for.
   */
  readonly #all = new Map<string, Upload>()
  /** Larger files travel in parts of this size. */
  partSizeBytes = 5 * 1024 * 1024
  /** How many more times a complete file is said to be processed still. */
  processing = 0

  private readonly storage: Storage

  constructor({ storage }: World) {
    this.storage = storage
  }

  announce(ownerId: string, declared: Declaration) {
    const { kind, mimeType, durationMs, thumbnail } = declared
    const isVideo = kind === 'VIDEO'
    // Both comparisons must agree with the kind: a video needs the video type and a duration, an
    // image must have neither.
    if (isVideo !== (mimeType === 'video/mp4') || isVideo !== (durationMs !== undefined))
      throw new Refusal(400, 'invalid_request', {}, 'kind, mimeType and durationMs do not fit together')
    if (isVideo && !thumbnail) throw new Refusal(400, 'invalid_request', {}, 'A video needs a thumbnail')
    const isVast = ({ width, height }: { width: number; height: number }, most: number) =>
      width * height > most
    // A thumbnail is held to the limit for images, even that of a video, whose own limit is lower.
    if (isVast(declared, mostPixels[kind]) || (thumbnail && isVast(thumbnail, mostPixels.IMAGE)))
      throw new Refusal(413, 'media_too_large', {}, 'No phone could hold this picture')
    const id = crypto.randomUUID()
    const upload = { id, ownerId, declared, partSize: this.partSizeBytes, arrived: new Map() }
    this.#all.set(id, upload)
    return { mediaId: id, ...this.plan(upload) }
  }

  of(ownerId: string, id: string) {
    const upload = this.#all.get(id)
    // An unknown id and somebody else's upload get the same answer, so nobody learns which ids
    // exist.
    if (upload?.ownerId !== ownerId) throw new Refusal(404, 'not_found', {}, 'There is no such upload')
    return upload
  }

  plan(upload: Upload) {
    const { id, declared, partSize, arrived } = upload
    const names = [...partsOf(upload).map(String), ...(declared.thumbnail ? ['thumbnail'] : [])]
    // The storage has to be asked as well: complete empties arrived, and a finished upload would
    // otherwise look as if nothing had come.
    if (this.storage.find(id) || names.every(name => arrived.has(name))) throw new Refusal(409, 'media_ready')
    const url = (name: number | string) => this.storage.address(`/media/${id}/parts/${name}`)
    const whole = (name: string, type: string) => ({ url: url(name), headers: { 'content-type': type } })
    // A file of exactly one part size still goes whole, to the address of part 1.
    const isInParts = declared.sizeBytes > partSize
    return {
      upload: isInParts
        ? {
            parts: partsOf(upload).map(number => ({
              number,
              done: arrived.has(String(number)),
              url: url(number),
            })),
            partSizeBytes: partSize,
          }
        : whole('1', declared.mimeType),
      ...(declared.thumbnail && { thumbnailUpload: whole('thumbnail', 'image/webp') }),
    }
  }

  receive(id: string, name: string, content: Buffer, mimeType: string | undefined) {
    const upload = this.#all.get(id)
    if (!upload) throw new Refusal(404, 'not_found')
    const { declared, partSize, arrived } = upload
    const isThumbnail = name === 'thumbnail'
    // The last part is what remains: of 12 MiB in parts of 5 MiB, part 3 must have 2 MiB. A name
    // that is no number gives NaN, and a thumbnail that was not declared gives undefined; no
    // content has such a length.
    const length = isThumbnail
      ? declared.thumbnail?.sizeBytes
      : Math.min(partSize, declared.sizeBytes - (Number(name) - 1) * partSize)
    if (content.length !== length)
      throw new Refusal(400, 'wrong_length', {}, `${content.length} bytes came instead of ${length}`)
    // Mirrors plan, which names a content type for whole files and thumbnails but none for the
    // parts of a larger file.
    const signedType = isThumbnail
      ? 'image/webp'
      : declared.sizeBytes <= partSize
        ? declared.mimeType
        : undefined
    if (signedType && mimeType !== signedType)
      throw new Refusal(400, 'wrong_headers', {}, `The content type must be ${signedType}`)
    // Something sent again after completion is accepted but not kept, since nothing would clear it
    // away any more.
    if (!this.storage.find(id)) arrived.set(name, content)
  }

  async complete(upload: Upload) {
    const { id, declared, arrived } = upload
    if (this.storage.find(id)) return
    // Joined by number, not in the order of arrival. A missing part is simply left out here, and
    // #check then finds the content too short.
    const content = Buffer.concat(partsOf(upload).flatMap(number => arrived.get(String(number)) ?? []))
    const thumbnail = arrived.get('thumbnail')
    await this.#check(upload, content, thumbnail)
    // Asked twice, it was looked at twice.
    if (this.storage.find(id)) return
    // Comes after the check, so a rejected file does not use up the count. With processing at 1,
    // one call is refused and the next one stores the file. The count is shared by all uploads.
    if (this.processing > 0) {
      this.processing--
      throw new Refusal(503, 'media_processing', { mediaId: id })
    }
    const { kind, mimeType, width, height, blurhash, durationMs } = declared
    this.storage.add({
      id,
      kind,
      file: { content, mimeType },
      width,
      height,
      ...(thumbnail && { thumbnail: { content: thumbnail, mimeType: 'image/webp' } }),
      ...(blurhash && { blurhash }),
      ...(durationMs && { durationMs }),
    })
    // Releases the separate parts; the storage holds the joined content by now.
    arrived.clear()
  }

  /**
   * Goes from cheap to costly: the size, then the hash, then the picture itself. The first
   * mismatch throws, and the upload stays open with what has arrived.
   */
  async #check({ id, declared }: Upload, content: Buffer, thumbnail: Buffer | undefined) {
    const reject = (problem: string, reason: string, measurements: object = {}) => {
      throw new Refusal(422, 'media_rejected', { mediaId: id, reason, measurements, problem })
    }
    const { sizeBytes, mimeType, durationMs } = declared
    if (content.length !== sizeBytes || (declared.thumbnail && !thumbnail))
      reject('size', 'Not everything has arrived', { sizeBytes: content.length, declared: sizeBytes })
    if (createHash('sha256').update(content).digest('hex') !== declared.sha256)
      reject('size', 'The content is not what was declared')

    // The thumbnail is checked like the main file, with its own width and height laid over the
    // declared ones.
    const files = [{ content, mimeType, declared }]
    if (thumbnail)
      files.push({
        content: thumbnail,
        mimeType: 'image/webp',
        declared: { ...declared, ...declared.thumbnail },
      })
    const isOff = (found: Measured, as: { width: number; height: number }) =>
      found.width !== as.width || found.height !== as.height
    for (const file of files) {
      const found = await measure(file.content, file.mimeType)
      // reject always throws, but the compiler does not conclude that from the call; the else
      // branches are what make found certain below.
      if (!found) reject('format', `This is no ${file.mimeType}`)
      else if (isOff(found, file.declared)) reject('dimensions', 'The picture has another size', found)
      else if (Math.abs((found.durationMs ?? 0) - (durationMs ?? 0)) > 1000 && file.mimeType === mimeType)
        reject('duration', 'The video has another length', found)
    }
  }

  isBy(ownerId: string, id: string) {
    // Answers false for an unknown id, where of would throw.
    return this.#all.get(id)?.ownerId === ownerId
  }

  /** A photo that the member has uploaded, ready to be shown somewhere. */
  photo(ownerId: string, id: string) {
    if (this.ready(ownerId, id).kind !== 'IMAGE')
      throw new Refusal(400, 'invalid_request', {}, 'A photo was expected')
    return id
  }

  /** A photo that the member has uploaded, or a video that is not too long. */
  shareable(ownerId: string, id: string, maxVideoMs: number) {
    // A photo has no duration and counts as 0. With a limit of 60,000 ms, a video declared as
    // 60,050 passes and one of 60,051 does not.
    const { durationMs = 0 } = this.ready(ownerId, id)
    if (durationMs > maxVideoMs + videoTolerance)
      throw new Refusal(422, 'media_rejected', {
        mediaId: id,
        reason: 'The video is too long',
        measurements: { durationMs, maxVideoMs },
        problem: 'duration',
      })
    return id
  }

  /** What the member has uploaded, when all of it has arrived. */
  ready(ownerId: string, id: string) {
    // Ownership comes first: a stranger gets 404 and does not learn that the file is still on its
    // way.
    const { declared } = this.of(ownerId, id)
    if (!this.storage.find(id)) throw new Refusal(503, 'media_processing', { mediaId: id })
    return declared
  }
}

export function mediaRoutes(v1: FastifyInstance, world: World) {
  const { storage } = world
  const uploads = world.part(Uploads)

  v1.post('/media/uploads', async ({ memberId, body }) =>
    uploads.announce(memberId, expect(declarationChecks, body)),
  )

  v1.get<{ Params: { id: string } }>('/media/:id/upload', async ({ memberId, params }) =>
    uploads.plan(uploads.of(memberId, params.id)),
  )

  v1.post<{ Params: { id: string } }>('/media/:id/complete', async ({ memberId, params }) => {
    await uploads.complete(uploads.of(memberId, params.id))
    return {}
  })

  v1.get<{ Params: { id: string } }>('/media/:id/access', async ({ memberId, params }) => {
    const media = storage.find(params.id)
    // Compared with false because a medium without mayRead gives undefined here, and such a medium
    // is open to every member.
    if (!media || media.mayRead?.(memberId) === false) throw new Refusal(404, 'not_found')
    return storage.record(params.id)
  })
}

/** The locations to which phones send the files that they have announced. */
export async function uploadRoutes(app: FastifyInstance, world: World) {
  const { storage } = world
  const uploads = world.part(Uploads)
  // A scope of its own: the parsers and the hook set here apply to these locations and leave the
  // other routes alone.
  await app.register(async parts => {
    // Bodies must arrive as raw bytes whatever their content type, so no parser that would
    // interpret them may remain.
    parts.removeAllContentTypeParsers()
    parts.addContentTypeParser(
      '*',
      { parseAs: 'buffer', bodyLimit: mostBytes },
      async (_: unknown, body: unknown) => body,
    )
    // Runs before the body is read, so a wrong or expired address is refused without taking in a
    // large file.
    parts.addHook('onRequest', async request => storage.checkSignature(request.url))
    parts.put<{ Params: { id: string; name: string } }>('/media/:id/parts/:name', async (request, reply) => {
      const { params, body, headers } = request
      // A request without a body counts as empty content, which receive then measures like any
      // other.
      const content = Buffer.isBuffer(body) ? body : Buffer.alloc(0)
      uploads.receive(params.id, params.name, content, headers['content-type'])
      return reply.code(200).send()
    })
  })
}

const controlChecks = object({
  partSizeBytes: optional(integer(1)),
  lifeSeconds: optional(integer(1)),
  processing: optional(integer(0)),
})

export function mediaControls(control: FastifyInstance, world: World) {
  const { storage } = world
  const uploads = world.part(Uploads)
  control.put('/media', async request => {
    const { lifeSeconds, ...rest } = expect(controlChecks, request.body)
    // Apart from lifeSeconds, the names in controlChecks must be those of fields of Uploads,
    // because they are assigned to it directly.
    Object.assign(uploads, rest)
    // Applies to addresses signed from now on; those already given out keep the life written in
    // them.
    if (lifeSeconds !== undefined) storage.lifeSeconds = lifeSeconds
    return {}
  })

  const album = new Album(storage, new Chance('voice notes that a control asked for'))
  // Adds the notes to the storage anew at each request, so the ids differ every time.
  control.get('/media/notes', async () => album.notes().map(id => storage.record(id)))

  control.post('/media/expire', async () => {
    storage.expireAddresses()
    return {}
  })
}
