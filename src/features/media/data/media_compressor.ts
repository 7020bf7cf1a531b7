import { provider } from '@/platform/container/container'
import {
  type Darkroom,
  darkroomProvider,
  type OpenedPhoto,
  type PhotoCrop,
  PhotoUnreadable,
} from '@/platform/photos/photos'
import { MediaUnprocessable } from '../domain/media_unprocessable'
import type { PreparedMedia } from '../domain/prepared_media'

const size = { shortSide: 1080, quality: 0.8 }
const thumbnail = { shortSide: 320, quality: 0.7 }
const avatarSize = { shortSide: 512, quality: 0.85 }

/** Makes of picked photos what is sent. What cannot be read fails with a `MediaUnprocessable`. */
export class MediaCompressor {
  constructor(private readonly darkroom: Darkroom) {}

  async preparePhoto(photo: Blob): Promise<PreparedMedia> {
    const developed = await this.darkroom.develop(photo, { size, thumbnail }).catch(explain)
    return { kind: 'image', ...developed }
  }

  /** For a screen that crops it. */
  openPhoto(photo: Blob): Promise<OpenedPhoto> {
    return this.darkroom.open(photo).catch(explain)
  }

  async prepareAvatar(photo: OpenedPhoto, crop: PhotoCrop): Promise<PreparedMedia> {
    return { kind: 'image', ...(await photo.develop({ crop, size: avatarSize }).catch(explain)) }
  }
}

function explain(error: unknown): never {
  throw error instanceof PhotoUnreadable ? new MediaUnprocessable('photoNotProcessed', error.code) : error
}

export const mediaCompressorProvider = provider(
  'mediaCompressor',
  ref => new MediaCompressor(ref.watch(darkroomProvider)),
)
