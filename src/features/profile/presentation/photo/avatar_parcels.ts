import { meProvider } from '@/core/auth/me'
import { Json, type JsonObject, present } from '@/core/json'
import { plural } from '@/core/l10n/texts'
import { ApiException } from '@/core/network/api_exception'
import { path } from '@/core/network/api_path'
import type { ParcelKind } from '@/core/outbox/parcel'
import { fileOf } from '@/core/outbox/parcel_journal'
import { rememberSentPicture } from '@/core/pictures/picture_address'
import { accountApiClientProvider } from '@/core/providers'
import { mediaUploadsProvider } from '@/features/media/data/media_uploads'
import { type PackedMedia, readPackedMedia, unpack } from '@/features/media/domain/packed_media'
import { family, provider } from '@/platform/container/container'
import { myProfileLocation } from '../../profile_locations'

export const photoName = 'photo'

interface NewAvatar {
  /** Absent when the member wants no photo any more. */
  readonly photo?: PackedMedia
  /** The service's id of the photo, once it is there. */
  readonly mediaId?: string
}

const read = (json: Json): JsonObject => json.raw

/** Another photo for the member, or none. Answered with what has changed in their record. */
export const avatarParcels: ParcelKind<NewAvatar, JsonObject> = {
  name: 'avatar',
  counted: {
    en: n => plural(n, { one: `${n} profile photo`, other: `${n} profile photos` }),
    ru: n => `${n} фото профиля`,
  },
  read: ({ optional }) =>
    present({ photo: optional.object('photo', readPackedMedia), mediaId: optional.text('mediaId') }),
  write: content => ({ ...content }),
  lineOf: () => 'own photo',
  courier: family('avatarCourier', (ref, userId: string) => {
    const api = ref.watch(accountApiClientProvider(userId))
    const uploads = ref.watch(mediaUploadsProvider(userId))
    return async ({ id, content, files }, keep) => {
      if (!content.photo) return api.send('DELETE', path`/users/me/avatar`, { read })
      const photo = unpack(photoName, content.photo, files)
      // A full phone may have lost the file when its page ended, and the service have it by then.
      if (!photo && !content.mediaId) throw new ApiException({ statusCode: 404, code: 'media_lost' })
      const mediaId = photo ? await uploads.upload(photo, { keptAs: fileOf(id, photoName) }) : content.mediaId
      if (!(await keep({ content: { ...content, mediaId: mediaId! } }))) return undefined
      return api.send('PUT', path`/users/me/avatar`, { body: { mediaId }, read })
    }
  }),
  end: provider('avatarsArrived', ref => ({
    arrived({ files }, changed) {
      const url = Json.of(changed).optional.text('avatarUrl')
      if (url !== undefined && files[photoName]) rememberSentPicture(url, files[photoName])
      ref.read(meProvider.controller).merge(changed)
    },
    refused: () => ({ location: myProfileLocation() }),
  })),
}
