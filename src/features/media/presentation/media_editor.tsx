import { useCallback } from 'react'
import { lateScreen } from '@/app/widgets/screen/screen'
import { once } from '@/core/runs'
import { useWatch } from '@/platform/container/react'
import { usePage } from '@/platform/navigation/use_page'
import { mediaCompressorProvider } from '../data/media_compressor'
import type { PickedMedia } from '../data/media_picker'
import { openFilmProvider } from '../data/open_film'
import type { MediaEditResult, MediaEditState, OpeningMedia } from '../domain/edit/media_edit'

interface EditorOptions {
  /** In the editor, no video can be kept longer than this. */
  readonly maxVideoMs: number
  readonly signal: AbortSignal
  readonly onProgress: (fraction: number) => void
  /** What an earlier edit has done to the same file: the editor goes on from there. */
  readonly initial?: MediaEditState | undefined
  /** What is to lie under a new video. */
  readonly reelSoundId?: string | undefined
}

const MediaEditorScreen = lateScreen(() => import('../editor/media_editor_screen'), {
  isRare: true,
})

/**
 * Returns what opens the editor, through which everything passes that is picked for a post or a story. The answer is
 * undefined when the member has left the editor.
 */
export function useMediaEditor() {
  const { nav, page: composer } = usePage()
  const compressor = useWatch(mediaCompressorProvider)
  const openFilm = useWatch(openFilmProvider)
  return useCallback(
    async (
      { file, isVideo }: PickedMedia,
      { signal, initial, ...options }: EditorOptions,
    ): Promise<MediaEditResult | undefined> => {
      if (signal.aborted) return undefined
      const left = new AbortController()
      const open = once(async () => {
        if (isVideo) {
          const ended = AbortSignal.any([signal, left.signal])
          return openFilm(file, { ...options, cut: initial?.cut, signal: ended })
        }
        const photo = await compressor.openPhoto(file)
        if (left.signal.aborted) photo.close()
        left.signal.addEventListener('abort', photo.close)
        return photo
      })
      // The editor shows a failure, but may still be loading: until then it must not count as unhandled.
      open().catch(() => {})
      const media: OpeningMedia = { open, initial }
      try {
        return await nav.open<MediaEditResult>(
          'fullscreen',
          page => {
            signal.addEventListener('abort', () => nav.close(page))
            return <MediaEditorScreen media={media} close={result => nav.close(page, result)} />
          },
          composer,
        )
      } finally {
        left.abort()
      }
    },
    [nav, composer, compressor, openFilm],
  )
}
