/*
 * The line that names the author of a reel's sound.
 */
import { texts } from '@/core/l10n/texts'

export const reelSoundTexts = texts({
  en: { by: (author: string) => `Sound by ${author}` },
  ru: { by: author => `Звук ролика · ${author}` },
})
