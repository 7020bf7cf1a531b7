import { UserFacingError } from '@/core/errors/user_facing_error'
import type { AppLocalizations } from '@/core/l10n/localizations'
import { texts } from '@/core/l10n/texts'
import { filmFailure } from './film_failure'

type Stage = 'load' | 'playback' | 'waveform'

/** A sound for a video cannot be read or played. The code is for the developers. */
export class EditorAudioUnavailable extends UserFacingError {
  override readonly name = 'EditorAudioUnavailable'

  constructor(
    readonly code?: string,
    readonly stage?: Stage,
  ) {
    super([stage, code].filter(Boolean).join(': '))
  }

  /** The failure itself, if the member can read it already. */
  static from(cause: unknown, stage: Stage) {
    const error = filmFailure(cause)
    if (error instanceof UserFacingError) return error
    return new EditorAudioUnavailable(error instanceof Error ? error.name : 'Error', stage)
  }

  text(l10n: AppLocalizations) {
    return l10n.of(unavailableTexts)
  }
}

const unavailableTexts = texts({
  en: 'Unable to open this audio file. Please choose another file.',
  ru: 'Не удалось открыть аудиофайл. Выберите другой файл.',
})
