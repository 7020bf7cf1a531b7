import { type Json, type JsonObject, present } from '@/core/json'
import { apiName } from '@/core/network/api_enum'
import { path } from '@/core/network/api_path'
import type { Picture } from '@/core/pictures/picture'
import { type AudioAttachment, readAudioAttachment } from './audio_attachment'
import { type MediaAccess, readMediaAccess } from './media_access'

interface VisualAttachment extends MediaAccess {
  readonly width: number
  readonly height: number
  /** What stands in for the picture until it is there. */
  readonly blurhash?: string
}

export interface ImageAttachment extends VisualAttachment {
  readonly kind: 'image'
  readonly thumbnailUrl?: string
}

export interface VideoAttachment extends VisualAttachment {
  readonly kind: 'video'
  readonly thumbnailUrl: string
  readonly durationMs: number
  /** How long the sound that was laid under it is. */
  readonly soundDurationMs?: number
}

export type VisualMedia = ImageAttachment | VideoAttachment

const kinds = ['audio', 'image', 'video'] as const

export function readVisualMedia(json: Json): VisualMedia {
  const kind = json.enum('kind', kinds)
  if (kind === 'image') return readImageAttachment(json)
  return present({
    kind: json.value('kind', 'a photo or a video', () => (kind === 'video' ? kind : undefined)),
    ...readVisual(json),
    thumbnailUrl: json.text('thumbnailUrl'),
    durationMs: json.integer('durationMs'),
    soundDurationMs: json.optional.integer('soundDurationMs'),
  })
}

/** Reads any medium of the service, a voice note, too. */
export const readMedia = (json: Json): VisualMedia | AudioAttachment =>
  json.enum('kind', kinds) === 'audio' ? readAudioAttachment(json) : readVisualMedia(json)

export const readImageAttachment = (json: Json): ImageAttachment =>
  present({
    kind: 'image' as const,
    ...readVisual(json),
    thumbnailUrl: json.optional.text('thumbnailUrl'),
  })

const readVisual = (json: Json): VisualAttachment =>
  present({
    ...readMediaAccess(json),
    width: json.integer('width'),
    height: json.integer('height'),
    blurhash: json.optional.text('blurhash'),
  })

/** The form that `readVisualMedia` reads, for what is kept on the phone. */
export const writeVisualMedia = (media: VisualMedia): JsonObject => ({
  ...media,
  kind: apiName(media.kind),
  expiresAt: media.expiresAt?.toISOString() ?? null,
})

/** Where a medium is read again, with addresses that work. */
export const mediaRecord = (id: string) => path`/media/${id}/access`

const pictureIn = (id: string, field: 'url' | 'thumbnailUrl', url: string): Picture => ({
  url,
  source: { path: mediaRecord(id), field },
})

/** The whole photo. */
export const photoOf = ({ id, url }: ImageAttachment) => pictureIn(id, 'url', url)

/** What is enough for a tile, and all that a video has to show while it does not play. */
export const thumbnailOf = ({ id, thumbnailUrl }: VisualMedia) =>
  thumbnailUrl === undefined ? undefined : pictureIn(id, 'thumbnailUrl', thumbnailUrl)
