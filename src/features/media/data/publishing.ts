import type { Json, JsonObject } from '@/core/json'
import type { ApiClient } from '@/core/network/api_client'
import { ApiException } from '@/core/network/api_exception'
import type { Courier, Parcel, ParcelFiles } from '@/core/outbox/parcel'
import { fileOf } from '@/core/outbox/parcel_journal'
import { accountApiClientProvider } from '@/core/providers'
import { family } from '@/platform/container/container'
import { type MediaWords, readMediaWords, writeMediaWords } from '../domain/media_words'
import { filesOf, type PackedMedia, pack, readPackedMedia, unpack } from '../domain/packed_media'
import type { PreparedMedia } from '../domain/prepared_media'
import type { VisualMedia } from '../domain/visual_media'
import { mediaUploadsProvider } from './media_uploads'
import { showOwnCopy } from './own_copies'

/** Photos and videos on their way to become a post or a story, with what their author says of them. */
export interface Publishing {
  readonly media: readonly PackedMedia[]
  readonly words: MediaWords
}

/** Another photo gets another name, also when it takes the place of one. */
const nameOf = (place: number, { sha256 }: Pick<PackedMedia, 'sha256'>) => `${place}-${sha256.slice(0, 16)}`

export const packAll = (media: readonly PreparedMedia[], words: MediaWords) => ({
  content: { media: media.map(pack), words } satisfies Publishing,
  files: Object.assign({}, ...media.map((each, place) => filesOf(nameOf(place, each), each))) as ParcelFiles,
})

/** Those whose files the phone still has. */
export const unpackAll = ({ content, files }: Parcel<Publishing>): readonly PreparedMedia[] =>
  content.media.flatMap((each, place) => unpack(nameOf(place, each), each, files) ?? [])

export const readPublishing = (json: Json): Publishing => ({
  media: json.wholeList('media', readPackedMedia),
  words: json.object('words', readMediaWords),
})

export const writePublishing = ({ media, words }: Publishing): JsonObject => ({
  media,
  words: writeMediaWords(words),
})

/** `made`: what the service knows each as, in their order. */
export function showOwnCopies(parcel: Parcel<Publishing>, made: readonly VisualMedia[]) {
  for (const [place, sent] of unpackAll(parcel).entries()) if (made[place]) showOwnCopy(made[place], sent)
}

type Publish<Made> = (
  api: ApiClient,
  mediaIds: readonly string[],
  words: MediaWords,
  idempotencyKey: string,
) => Promise<Made>

/** First the pictures, of which only what is missing is sent; then what they become. Each is there once. */
export const publishingCourier = <Made>(name: string, publish: Publish<Made>) =>
  family(name, (ref, userId: string): Courier<Publishing, Made> => {
    const api = ref.watch(accountApiClientProvider(userId))
    const uploads = ref.watch(mediaUploadsProvider(userId))
    return async parcel => {
      const { id, content } = parcel
      const media = unpackAll(parcel)
      if (media.length < content.media.length)
        throw new ApiException({ statusCode: 404, code: 'media_failed' })
      const mediaIds = await Promise.all(
        media.map((each, place) => uploads.upload(each, { keptAs: fileOf(id, nameOf(place, each)) })),
      )
      return publish(api, mediaIds, content.words, id)
    }
  })
