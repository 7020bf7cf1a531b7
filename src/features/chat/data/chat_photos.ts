import { ApiException } from '@/core/network/api_exception'
import { mediaCompressorProvider } from '@/features/media/data/media_compressor'
import { mediaUploadsProvider } from '@/features/media/data/media_uploads'
import { MediaUnprocessable } from '@/features/media/domain/media_unprocessable'
import type { PreparedMedia } from '@/features/media/domain/prepared_media'
import { family } from '@/platform/container/container'

/** The photos of messages on their way. Nobody needs this before the first one. */
export const chatPhotosProvider = family('chatPhotos', (ref, userId: string) => {
  const compressor = ref.watch(mediaCompressorProvider)
  const uploads = ref.watch(mediaUploadsProvider(userId))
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
    upload: uploads.upload.bind(uploads),
  }
})

export type ChatPhotos = ReturnType<ReturnType<typeof chatPhotosProvider>['pick']>
