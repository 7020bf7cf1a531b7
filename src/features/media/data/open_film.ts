/*
 * Opens a video for editing and works out the cut that the editor begins with. The film and the
 * reel sound, if one is wanted, load side by side; the cut is settled once the film's length and
 * key times are known, and the sound is fitted to it last. A sound that fails leaves the film
 * usable, while a film that fails or stays too long ends the opening.
 */
import { tellOfNewerBuildProvider } from '@/core/config/newer_build'
import { userActionsProvider } from '@/core/errors/user_actions'
import { localizationsProvider } from '@/core/l10n/localizations'
import { ApiException } from '@/core/network/api_exception'
import { provider } from '@/platform/container/container'
import { type AudioEdit, fitTo } from '../domain/edit/audio_edit'
import { type FilmCut, firstCut, trimmed } from '../domain/edit/film_cut'
import type { OpenedFilm } from '../domain/edit/media_edit'
import { reelSoundTexts } from '../domain/reel_sound_texts'
import { VideoTooLong } from '../domain/video_too_long'
import { mediaCompressorProvider } from './media_compressor'
import { importReelSoundProvider } from './reel_sounds'

interface FilmOpening {
  /**
   * In milliseconds, while the film's times are in microseconds: 60,000 here becomes 60,000,000 in
   * `mostDuration`.
   */
  readonly maxVideoMs: number
  readonly signal: AbortSignal
  /** How an earlier edit has cut the same film. */
  readonly cut?: FilmCut | undefined
  readonly reelSoundId?: string | undefined
}

/** Opens a video for the editor: cut as it was, or as much of its beginning as is allowed. */
export const openFilmProvider = provider('openFilm', ref => {
  const compressor = ref.watch(mediaCompressorProvider)
  const importReelSound = ref.watch(importReelSoundProvider)
  const { runUserAction } = ref.watch(userActionsProvider)
  const tellIfMissing = ref.watch(tellOfNewerBuildProvider)

  /** When the sound can't be loaded, the member hears of that, and the video opens without it. */
  const reelSound = async (id: string, signal: AbortSignal): Promise<AudioEdit | undefined> => {
    const { by } = ref.read(localizationsProvider).of(reelSoundTexts)
    // Set only inside the action, so it stays undefined when loading fails or gives nothing.
    let audio: AudioEdit | undefined
    await runUserAction(async () => {
      audio = await importReelSound(id, { titleOf: ({ authorName }) => by(authorName), signal })
    })
    return audio
  }

  return async (
    content: Blob,
    { maxVideoMs, signal, cut, reelSoundId }: FilmOpening,
  ): Promise<OpenedFilm> => {
    // Started before the film is awaited, to save time. An earlier cut is taken as it is, without
    // a reel sound.
    const sound = cut || reelSoundId === undefined ? undefined : reelSound(reelSoundId, signal)
    const opening = compressor.openVideo(content, signal)
    const isLoaded = opening.catch(error => {
      // Any other failure is the film's.
      if (error instanceof ApiException && error.statusCode === undefined) throw error
    })
    // Gets a promise that fails only when an `ApiException` has no status code; the film's own
    // failures reach the caller through `opening`.
    tellIfMissing(isLoaded)
    const { width, height, duration, canChangePictures, keyTimes } = await opening
    const mostDuration = 1000 * maxVideoMs
    const limits = { duration, most: mostDuration, places: keyTimes }
    const cutAtOpening = cut ?? firstCut(trimmed({ start: 0, end: duration }, 'start', 0, limits).end)
    // Also applies to an earlier cut, which may have been made under a higher limit.
    if (cutAtOpening.end - cutAtOpening.start > mostDuration) throw new VideoTooLong(maxVideoMs)
    const audio = await sound
    return {
      content,
      size: { width, height },
      duration,
      mostDuration,
      canChangePictures,
      places: keyTimes,
      cutAtOpening,
      cut: audio
        ? { ...cutAtOpening, audio: fitTo(audio, cutAtOpening.end - cutAtOpening.start) }
        : cutAtOpening,
    }
  }
})
