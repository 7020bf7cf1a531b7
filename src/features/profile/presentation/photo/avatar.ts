import { ownOutboxProvider, watchWaiting } from '@/core/outbox/own_outbox'
import { mediaCompressorProvider } from '@/features/media/data/media_compressor'
import { filesOf, pack } from '@/features/media/domain/packed_media'
import { provider } from '@/platform/container/container'
import type { PhotoCrop } from '@/platform/photos/photo_edit'
import type { OpenedPhoto } from '@/platform/photos/photos'
import { avatarParcels, photoName } from './avatar_parcels'

/** Changes the signed-in member's photo. Each change settles when it is in the outbox, and goes on by itself. */
export const avatarProvider = provider('avatar', ref => {
  const outbox = ref.watch(ownOutboxProvider)
  const compressor = ref.watch(mediaCompressorProvider)
  return {
    async change(opened: OpenedPhoto, crop: PhotoCrop) {
      const photo = await compressor.prepareAvatar(opened, crop)
      const files = filesOf(photoName, photo)
      await outbox.replace(avatarParcels, { photo: pack(photo) }, () => true, { files })
    },
    remove: () => outbox.replace(avatarParcels, {}, () => true),
  }
})

/** The new photo that is on its way to the service. */
export const comingPhotoProvider = provider(
  'comingPhoto',
  ref => watchWaiting(ref, avatarParcels)?.at(-1)?.files[photoName],
)

/** Whether it is just leaving. What has to wait for the line can be changed again. */
export const isAvatarLeavingProvider = provider('isAvatarLeaving', ref =>
  (watchWaiting(ref, avatarParcels) ?? []).some(each => !each.doubtfulSince),
)

/** Whether another photo is on its way, or this one is being removed. */
export const isAvatarChangingProvider = provider(
  'isAvatarChanging',
  ref => (watchWaiting(ref, avatarParcels) ?? []).length > 0,
)
