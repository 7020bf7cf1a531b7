import { ApiException } from '@/core/network/api_exception'
import { mediaCompressorProvider } from '@/features/media/data/media_compressor'
import { mediaUploadsProvider } from '@/features/media/data/media_uploads'
import { MediaUnprocessable } from '@/features/media/domain/media_unprocessable'
import type { PreparedMedia } from '@/features/media/domain/prepared_media'
import { provider } from '@/platform/container/container'
import type { OutgoingMessage } from '../domain/outgoing_message'
import { photoFileOf } from './queued_photos'

/** The photos of messages on their way. Nobody needs this before the first one. */
export const chatPhotosProvider = provider('chatPhotos', ref => {
  const compressor = ref.watch(mediaCompressorProvider)
  const uploads = ref.watch(mediaUploadsProvider)
  return {
    /** What is no photo is refused here, in the words of the service, and its message waits for the member. */
    async prepare(picked: Blob): Promise<PreparedMedia> {
      try {
        return await compressor.preparePhoto(picked)
      } catch (error) {
        if (!(error instanceof MediaUnprocessable)) throw error
        throw new ApiException({ statusCode: 422, code: 'media_rejected', details: { problem: 'format' } })
      }
    },
    upload: ({ localPhoto, clientMessageId }: OutgoingMessage) =>
      uploads.upload(localPhoto!, { keptAs: photoFileOf(clientMessageId) }),
  }
})
