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
}

const read = (json: Json): JsonObject => json.raw

/** Another photo for the member, or none. Answered with what has changed in their record. */
export const avatarParcels: ParcelKind<NewAvatar, JsonObject> = {
  name: 'avatar',
  counted: {
    en: n => plural(n, { one: `${n} profile photo`, other: `${n} profile photos` }),
    ru: n => `${n} фото профиля`,
  },
  read: json => present({ photo: json.optional.object('photo', readPackedMedia) }),
  write: content => ({ ...content }),
  lineOf: () => 'own photo',
  courier: family('avatarCourier', (ref, userId: string) => {
    const api = ref.watch(accountApiClientProvider(userId))
    const uploads = ref.watch(mediaUploadsProvider(userId))
    return async ({ id, content, files }) => {
      if (!content.photo) return api.send('DELETE', path`/users/me/avatar`, { read })
      const photo = unpack(photoName, content.photo, files)
      if (!photo) throw new ApiException({ statusCode: 404, code: 'media_lost' })
      const mediaId = await uploads.upload(photo, { keptAs: fileOf(id, photoName) })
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
