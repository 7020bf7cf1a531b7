import { type Json, type JsonObject, present } from '@/core/json'
import type { ApiClient } from '@/core/network/api_client'
import { ApiException, isMissing, unlessMissing } from '@/core/network/api_exception'
import type { ApiPath } from '@/core/network/api_path'
import { serviceClockProvider } from '@/core/network/service_clock'
import { earliest } from '@/core/outbox/courier_by'
import type { Courier, Parcel, ParcelFiles, Recall } from '@/core/outbox/parcel'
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
  /** The service's ids of the media, from when it may have made a post or a story of them. */
  readonly mediaIds?: readonly string[]
}

/** The name of a file in its parcel. A photo that takes another's place gets a name of its own. */
const nameOf = (place: number, { sha256 }: Pick<PackedMedia, 'sha256'>) => `${place}-${sha256.slice(0, 16)}`

export const packAll = (media: readonly PreparedMedia[], words: MediaWords) => ({
  content: { media: media.map(pack), words } satisfies Publishing,
  files: Object.assign({}, ...media.map((each, place) => filesOf(nameOf(place, each), each))) as ParcelFiles,
})

/** The media of a parcel, without those whose files are gone from the phone. */
export const unpackAll = ({ content, files }: Parcel<Publishing>): readonly PreparedMedia[] =>
  content.media.flatMap((each, place) => unpack(nameOf(place, each), each, files) ?? [])

export const readPublishing = (json: Json): Publishing =>
  present({
    media: json.wholeList('media', readPackedMedia),
    words: json.object('words', readMediaWords),
    mediaIds: json.optional.texts('mediaIds'),
  })

export const writePublishing = ({ words, ...publishing }: Publishing): JsonObject => ({
  ...publishing,
  words: writeMediaWords(words),
})

/** `made`: the same media as the service gives them, in the same order. */
export function showOwnCopies(parcel: Parcel<Publishing>, made: readonly VisualMedia[]) {
  for (const [place, sent] of unpackAll(parcel).entries()) if (made[place]) showOwnCopy(made[place], sent)
}

type Publish<Made> = (
  api: ApiClient,
  mediaIds: readonly string[],
  words: MediaWords,
  idempotencyKey: string,
) => Promise<Made>

/** Sends the media, as far as they are missing, and then the post or story that they become. Each arrives once. */
export const publishingCourier = <Made>(name: string, publish: Publish<Made>) =>
  family(name, (ref, userId: string): Courier<Publishing, Made> => {
    const api = ref.watch(accountApiClientProvider(userId))
    const uploads = ref.watch(mediaUploadsProvider(userId))
    return async (parcel, keep, thrownAway) => {
      const { id, content } = parcel
      const media = unpackAll(parcel)
      const isWhole = media.length === content.media.length
      const upload = (each: PreparedMedia, place: number) =>
        uploads.upload(each, present({ keptAs: fileOf(id, nameOf(place, each)), signal: thrownAway }))
      const share = async (mediaIds: readonly string[]) => {
        // When the answer to `publish` is lost, only these ids tell which post or story was made.
        if (mediaIds !== content.mediaIds && !(await keep({ content: { ...content, mediaIds } })))
          return undefined
        return publish(api.repeatingUntil(thrownAway), mediaIds, content.words, id)
      }
      if (content.mediaIds)
        try {
          // Not uploaded again, though a full phone forgets that they were: with other ids it would be another post.
          return await share(content.mediaIds)
        } catch (error) {
          if (!isWhole || !isMissing(error)) throw error
        }
      // A full phone may have lost the files when its page ended.
      if (!isWhole) throw new ApiException({ statusCode: 404, code: 'media_lost' })
      return share(await Promise.all(media.map(upload)))
    }
  })

/** What `find` looks for among the member's own, the newest first. */
interface Sought {
  readonly isIt: (media: VisualMedia) => boolean
  readonly isTooOld: (made: { readonly createdAt: Date }) => boolean
}

export const publishingRecall = <Made>(
  find: (api: ApiClient, userId: string, sought: Sought) => Promise<Made | undefined>,
  pathOf: (made: Made) => ApiPath,
) =>
  family('publishingRecall', (ref, userId: string): Recall<Publishing, Made> => {
    const api = ref.watch(accountApiClientProvider(userId))
    const clock = ref.watch(serviceClockProvider)
    return async (parcel, answered) => {
      const mediaId = parcel.content.mediaIds?.[0]
      if (!answered && mediaId === undefined) return undefined
      const isIt = ({ id }: VisualMedia) => id === mediaId
      const isTooOld: Sought['isTooOld'] = ({ createdAt }) => +createdAt < earliest(parcel, clock)
      const made = answered ?? (await find(api, userId, { isIt, isTooOld }))
      if (made) await api.send('DELETE', pathOf(made)).catch(unlessMissing)
      return made
    }
  })
