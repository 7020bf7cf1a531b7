import { FileError } from '@/platform/files/database'
import type { AppLocalizations } from '../l10n/localizations'
import { texts } from '../l10n/texts'

/**
 * A failure that the member should read about. `text` speaks to the member,
 * `message` to the developers.
 */
export abstract class UserFacingError extends Error {
  abstract text(l10n: AppLocalizations): string
}

/** The device did not store something that must survive a restart. */
export class LocalStorageUnavailable extends UserFacingError {
  override readonly name = 'LocalStorageUnavailable'

  text(l10n: AppLocalizations) {
    return l10n.of(errorTexts).notStored
  }
}

/** What to show for any failure. */
export function userFacingMessage(l10n: AppLocalizations, error: unknown): string {
  if (error instanceof UserFacingError) return error.text(l10n)
  const t = l10n.of(errorTexts)
  // Only the member can make room: another try would fail as well.
  return error instanceof FileError && error.kind === 'full' ? t.notStored : t.somethingWentWrong
}

const errorTexts = texts({
  en: {
    notStored: 'Could not save changes. Check available storage on your device and try again',
    somethingWentWrong: 'Something went wrong. Please try again',
  },
  ru: {
    notStored: 'Не удалось сохранить изменения. Проверьте свободное место на устройстве и повторите попытку',
    somethingWentWrong: 'Что-то пошло не так. Попробуйте ещё раз',
  },
})
