/*
 * Changes the signed-in member's photo and takes the service's answer over into the member's
 * record. Uploading and removing both run through #apply, which sets the busy state, waits for the
 * change and merges the answer if the controller is still current. A failure merges nothing and
 * goes on to the caller.
 */
import { meProvider } from '@/core/auth/me'
import { Json, type JsonObject } from '@/core/json'
import { rememberSentPicture } from '@/core/pictures/picture_address'
import { type MediaCompressor, mediaCompressorProvider } from '@/features/media/data/media_compressor'
import { type MediaUploads, mediaUploadsProvider } from '@/features/media/data/media_uploads'
import { Controller, controllerProvider } from '@/platform/container/container'
import type { PhotoCrop } from '@/platform/photos/photo_edit'
import type { OpenedPhoto } from '@/platform/photos/photos'
import { type ProfileRepository, profileRepositoryProvider } from '../data/profile_repository'

interface AvatarServices {
  readonly compressor: MediaCompressor
  readonly uploads: MediaUploads
  readonly profile: ProfileRepository
  /** Takes a change over into the member's record, which every screen shows. */
  readonly merge: (change: JsonObject) => void
}

/** The signed-in member's photo. The state tells whether a change is on its way. */
export class AvatarController extends Controller<boolean> {
  constructor(private readonly services: AvatarServices) {
    super(false)
  }

  upload(opened: OpenedPhoto, crop: PhotoCrop): Promise<void> {
    const { compressor, uploads, profile } = this.services
    return this.#apply(async () => {
      const photo = await compressor.prepareAvatar(opened, crop)
      const changed = await profile.setAvatar(await uploads.upload(photo))
      const url = Json.of(changed).optional.text('avatarUrl')
      // Comes before #apply merges the answer, so the picture is already remembered under its
      // address when the screens learn of it. An answer without an address leaves nothing to
      // remember it under.
      if (url !== undefined) rememberSentPicture(url, photo.file.content)
      return changed
    })
  }

  remove(): Promise<void> {
    return this.#apply(() => this.services.profile.removeAvatar())
  }

  async #apply(change: () => Promise<JsonObject>) {
    this.state = true
    try {
      const changed = await change()
      // The account may have been switched during the wait: an answer with avatarUrl null for
      // Boris must not take away Anna's photo.
      if (this.isCurrent) this.services.merge(changed)
    } finally {
      // Runs after a failure as well, or the photo would stay busy for good.
      this.state = false
    }
  }
}

export const avatarControllerProvider = controllerProvider(
  'avatar',
  ref => {
    const me = ref.watch(meProvider.controller)
    return new AvatarController({
      compressor: ref.watch(mediaCompressorProvider),
      uploads: ref.watch(mediaUploadsProvider),
      profile: ref.watch(profileRepositoryProvider),
      merge: change => me.merge(change),
    })
  },
  // A change goes on after its screen has closed.
  { keepAlive: true },
)
