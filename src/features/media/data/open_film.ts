import { userActionsProvider } from '@/core/errors/user_actions'
import { localizationsProvider } from '@/core/l10n/localizations'
import { provider } from '@/platform/container/container'
import { fitTo } from '../domain/edit/audio_edit'
import { type FilmCut, firstCut, trimmed } from '../domain/edit/film_cut'
import type { OpenedFilm } from '../domain/edit/media_edit'
import { reelSoundTexts } from '../domain/reel_sound_texts'
import { VideoTooLong } from '../domain/video_too_long'
import { mediaCompressorProvider } from './media_compressor'
import { importReelSoundProvider } from './reel_sounds'

interface FilmOpening {
  readonly maxVideoMs: number
  readonly signal: AbortSignal
  /** Of an earlier edit of the same film. */
  readonly cut?: FilmCut | undefined
  readonly reelSoundId?: string | undefined
}

/** Opens a video for the editor: cut as it was, or as much of its beginning as is allowed. */
export const openFilmProvider = provider('openFilm', ref => {
  const compressor = ref.watch(mediaCompressorProvider)
  const importReelSound = ref.watch(importReelSoundProvider)
  const { runUserAction } = ref.watch(userActionsProvider)

  /** A sound that cannot be had keeps nobody from the video. */
  const withReelSound = async (cut: FilmCut, id: string): Promise<FilmCut> => {
    const { by } = ref.read(localizationsProvider).of(reelSoundTexts)
    let result = cut
    await runUserAction(async () => {
      const audio = await importReelSound(id, ({ authorName }) => by(authorName))
      if (audio) result = { ...cut, audio: fitTo(audio, cut.end - cut.start) }
    })
    return result
  }

  return async (
    content: Blob,
    { maxVideoMs, signal, cut, reelSoundId }: FilmOpening,
  ): Promise<OpenedFilm> => {
    const { width, height, duration, canChangePictures, keyTimes } = await compressor.openVideo(
      content,
      signal,
    )
    const mostDuration = 1000 * maxVideoMs
    const limits = { duration, most: mostDuration, places: keyTimes }
    const cutAtOpening = cut ?? firstCut(trimmed({ start: 0, end: duration }, 'start', 0, limits).end)
    if (cutAtOpening.end - cutAtOpening.start > mostDuration) throw new VideoTooLong(maxVideoMs)
    return {
      content,
      size: { width, height },
      duration,
      mostDuration,
      canChangePictures,
      places: keyTimes,
      cutAtOpening,
      cut: cut || reelSoundId === undefined ? cutAtOpening : await withReelSound(cutAtOpening, reelSoundId),
    }
  }
})
