import { provider } from '@/platform/container/container'
import { mediaCompressorProvider } from '../data/media_compressor'
import type { PickedMedia } from '../data/media_picker'
import type { PreparedMedia } from '../domain/prepared_media'

interface EditorOptions {
  /** No video becomes longer. */
  readonly maxVideoMs: number
  readonly signal: AbortSignal
  readonly onProgress: (fraction: number) => void
}

interface EditedMedia {
  readonly prepared: PreparedMedia
}

/** Everything that is picked for a post or a story passes here on its way. For now it is taken as it is. */
export const mediaEditorProvider = provider('mediaEditor', ref => {
  const compressor = ref.watch(mediaCompressorProvider)
  return async (
    { file, isVideo }: PickedMedia,
    { maxVideoMs: maxMs, ...options }: EditorOptions,
  ): Promise<EditedMedia | undefined> => ({
    prepared: await (isVideo
      ? compressor.prepareVideo(file, { ...options, maxMs })
      : compressor.preparePhoto(file)),
  })
})
