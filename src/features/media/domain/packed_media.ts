/*
 * Splits prepared media into a record that can be read back from JSON and the blobs that travel
 * beside it, and joins the two again. `pack` and `filesOf` must be given the same media, and
 * `unpack` the same name as `filesOf`.
 */
import { type Json, present } from '@/core/json'
import type { ParcelFiles } from '@/core/outbox/parcel'
import type { LocalFile, PreparedMedia } from './prepared_media'

type Size = Omit<LocalFile, 'content'>

/** A prepared photo or video that is being sent, without its files: those lie beside it in the parcel. */
export interface PackedMedia extends Omit<PreparedMedia, 'file' | 'thumbnail'> {
  readonly file: Size
  readonly thumbnail?: Size
}

/**
 * Picks the two numbers by name, so that the blob stays out of the record.
 */
const sizeOf = ({ width, height }: Size): Size => ({ width, height })
/**
 * Names within a parcel must not clash with this ending: `a` with a thumbnail also takes
 * `a-small`.
 */
const smallOf = (name: string) => `${name}-small`

export const pack = ({ file, thumbnail, ...media }: PreparedMedia): PackedMedia => ({
  ...media,
  file: sizeOf(file),
  ...(thumbnail && { thumbnail: sizeOf(thumbnail) }),
})

export const filesOf = (name: string, { file, thumbnail }: PreparedMedia): ParcelFiles => ({
  [name]: file.content,
  ...(thumbnail && { [smallOf(name)]: thumbnail.content }),
})

/** Undefined when its files are gone from the phone. */
export function unpack(
  name: string,
  { file, thumbnail, ...media }: PackedMedia,
  files: ParcelFiles,
): PreparedMedia | undefined {
  const [content, small] = [files[name], files[smallOf(name)]]
  // A missing small file matters only if the record speaks of a thumbnail.
  if (!content || (thumbnail && !small)) return undefined
  return {
    ...media,
    file: { ...file, content },
    ...(thumbnail && { thumbnail: { ...thumbnail, content: small! } }),
  }
}

const readSize = (json: Json): Size => ({ width: json.integer('width'), height: json.integer('height') })

/**
 * The kinds are lower-case, as `PreparedMedia` has them, not upper-case as in the service's
 * answers.
 */
export const readPackedMedia = (json: Json): PackedMedia =>
  present({
    kind: json.enum('kind', { image: 'image', video: 'video' }),
    sha256: json.text('sha256'),
    file: json.object('file', readSize),
    thumbnail: json.optional.object('thumbnail', readSize),
    blurhash: json.optional.text('blurhash'),
    durationMs: json.optional.integer('durationMs'),
  })
