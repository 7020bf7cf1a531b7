/*
 * Carries one failure in two forms: a message with problem and code for the developers, and a
 * sentence in the member's language, found by the problem alone.
 */
import { UserFacingError } from '@/core/errors/user_facing_error'
import type { AppLocalizations } from '@/core/l10n/localizations'
import { texts } from '@/core/l10n/texts'

/** A photo or a video could not be prepared. The code is for the developers, such as "FILE_IO". */
export class MediaUnprocessable extends UserFacingError {
  override readonly name = 'MediaUnprocessable'

  constructor(
    readonly problem: keyof (typeof problemTexts)['en'],
    readonly code?: string,
  ) {
    // With both parts it reads `videoUnreadable (FILE_IO)`.
    super(code === undefined ? problem : `${problem} (${code})`)
  }

  text(l10n: AppLocalizations) {
    return l10n.of(problemTexts)[this.problem]
  }
}

/**
 * The keys under `en` are also the type of `problem`, so a new problem has to be entered here
 * before it can be thrown.
 */
const problemTexts = texts({
  en: {
    videoUnreadable: "Couldn't open the video",
    videoNotCompressed: "Couldn't compress the video",
    videoCoverFailed: "Couldn't make the video's cover",
    photoNotProcessed: "Couldn't process the photo",
  },
  ru: {
    videoUnreadable: 'Не удалось открыть видео',
    videoNotCompressed: 'Не удалось сжать видео',
    videoCoverFailed: 'Не удалось сделать обложку видео',
    photoNotProcessed: 'Не удалось обработать фото',
  },
})
