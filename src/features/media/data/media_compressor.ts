import { provider } from '@/platform/container/container'
import {
  type Darkroom,
  darkroomProvider,
  type OpenedPhoto,
  type PhotoCrop,
  type PhotoOrder,
  PhotoUnreadable,
} from '@/platform/photos/photos'
import { MediaUnprocessable } from '../domain/media_unprocessable'
import type { PreparedMedia } from '../domain/prepared_media'

const photo = { shortSide: 1080, quality: 0.8 }
const thumbnail = { shortSide: 320, quality: 0.7 }
const avatar = { shortSide: 512, quality: 0.85 }

/** Makes of picked photos what is sent. What cannot be read fails with a `MediaUnprocessable`. */
export class MediaCompressor {
  constructor(private readonly darkroom: Darkroom) {}

  preparePhoto(file: Blob): Promise<PreparedMedia> {
    return this.#prepare({ photo: file, size: photo, thumbnail })
  }

  /** For a screen that crops it. */
  openPhoto(file: Blob): Promise<OpenedPhoto> {
    return this.darkroom.open(file).catch(explain)
  }

  /** The framed piece of an opened photo, which is used up. */
  prepareAvatar({ whole }: OpenedPhoto, region: PhotoCrop): Promise<PreparedMedia> {
    return this.#prepare({ photo: whole, region, size: avatar })
  }

  async #prepare(order: PhotoOrder): Promise<PreparedMedia> {
    return { kind: 'image', ...(await this.darkroom.develop(order).catch(explain)) }
  }
}

function explain(error: unknown): never {
  throw error instanceof PhotoUnreadable ? new MediaUnprocessable('photoNotProcessed', error.code) : error
}

export const mediaCompressorProvider = provider(
  'mediaCompressor',
  ref => new MediaCompressor(ref.watch(darkroomProvider)),
)
