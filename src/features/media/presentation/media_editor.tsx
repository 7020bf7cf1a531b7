import { useCallback } from 'react'
import { lateScreen } from '@/app/widgets/screen/screen'
import { useWatch } from '@/platform/container/react'
import { usePage } from '@/platform/navigation/use_page'
import { mediaCompressorProvider } from '../data/media_compressor'
import type { PickedMedia } from '../data/media_picker'
import type { MediaEditResult, MediaEditState, OpeningMedia } from '../domain/edit/media_edit'

interface EditorOptions {
  /** No video becomes longer. */
  readonly maxVideoMs: number
  readonly signal: AbortSignal
  readonly onProgress: (fraction: number) => void
  /** Of an earlier edit of the same file. */
  readonly initial?: MediaEditState | undefined
}

const MediaEditorScreen = lateScreen(() => import('../editor/media_editor_screen'), true)

/**
 * Gives `openMediaEditor`: everything that is picked for a post or a story passes there on its way. It answers nothing
 * when the member left it. Videos are taken as they are for now.
 */
export function useMediaEditor() {
  const { nav } = usePage()
  const compressor = useWatch(mediaCompressorProvider)
  return useCallback(
    async (
      { file, isVideo }: PickedMedia,
      { maxVideoMs, initial, ...options }: EditorOptions,
    ): Promise<MediaEditResult | undefined> => {
      if (isVideo) return { prepared: await compressor.prepareVideo(file, maxVideoMs, options) }
      const { signal } = options
      if (signal.aborted) return undefined
      const photo = compressor.openPhoto(file)
      // Who is to hear of a failure may still be loading.
      photo.catch(() => {})
      const media: OpeningMedia = { photo, initial }
      try {
        return await nav.open<MediaEditResult>('fullscreen', page => {
          signal.addEventListener('abort', () => nav.close(page))
          return <MediaEditorScreen media={media} close={result => nav.close(page, result)} />
        })
      } finally {
        photo.then(
          opened => opened.close(),
          () => {},
        )
      }
    },
    [nav, compressor],
  )
}
