import { UserFacingError } from '@/core/errors/user_facing_error'
import type { AppLocalizations } from '@/core/l10n/localizations'
import { texts } from '@/core/l10n/texts'

const roomTexts = texts({
  en: { noRoom: 'There is no room for the update on this phone. Delete something and try again.' },
  ru: { noRoom: 'На телефоне нет места для обновления. Удалите что-нибудь и попробуйте ещё раз.' },
})

export class NoRoomForUpdate extends UserFacingError {
  override readonly name = 'NoRoomForUpdate'

  text(l10n: AppLocalizations) {
    return l10n.of(roomTexts).noRoom
  }
}
