/*
 * Defines the error for a phone too full for the update. Its text is picked when it is shown, from
 * the localizations passed in, so it follows the language in use then.
 */
import { UserFacingError } from '@/core/errors/user_facing_error'
import type { AppLocalizations } from '@/core/l10n/localizations'
import { texts } from '@/core/l10n/texts'

const roomTexts = texts({
  en: { noRoom: "There isn't enough space on this phone for the update. Free up some space and try again." },
  ru: { noRoom: 'На телефоне не хватает места для обновления. Освободите место и попробуйте ещё раз.' },
})

export class NoRoomForUpdate extends UserFacingError {
  override readonly name = 'NoRoomForUpdate'

  text(l10n: AppLocalizations) {
    return l10n.of(roomTexts).noRoom
  }
}
