/*
 * Names what keeps a member from going on air as short codes, and holds the words for each in
 * English and Russian. An error carries only its code; `text` finds the words when they are to be
 * shown, so they follow the localizations passed in at that moment.
 */
import { UserFacingError } from '@/core/errors/user_facing_error'
import type { AppLocalizations } from '@/core/l10n/localizations'
import { texts } from '@/core/l10n/texts'

/**
 * Each code is also a key of `troubleTexts`, so a new one needs its words in both languages.
 */
type Trouble =
  | 'noRoom'
  | 'notAsked'
  | 'notInvited'
  | 'noCamera'
  | 'noMicrophone'
  | 'notOnAir'
  | 'cameraNotOn'
  | 'cameraNotOff'

/** What keeps somebody who watches from being seen and heard. */
export class GuestTrouble extends UserFacingError {
  override readonly name = 'GuestTrouble'

  /**
   * `trouble` picks the words. `cause` keeps the failure underneath, such as the reason for which
   * `openCamera` was rejected in `askForDevices`, and is not part of the text.
   */
  constructor(
    readonly trouble: Trouble,
    override readonly cause?: unknown,
  ) {
    super(trouble)
  }

  text(l10n: AppLocalizations) {
    // `troubleTexts` is declared further down, which works because this runs only after the module
    // has loaded.
    return l10n.of(troubleTexts)[this.trouble]
  }
}

const troubleTexts = texts({
  en: {
    noRoom: "This browser can't go on air.",
    notAsked: 'The host takes no guests at the moment.',
    notInvited: 'The invitation is no longer valid.',
    noCamera: 'No access to the camera. Allow it in the settings, or join with voice only.',
    noMicrophone: 'No access to the microphone. Allow it in the settings.',
    notOnAir: "Couldn't go on air. Check device permissions and your connection.",
    cameraNotOn: "Couldn't turn on the camera. Check camera permission and try again.",
    cameraNotOff: "Couldn't turn off the camera. Try again.",
  },
  ru: {
    noRoom: 'Этот браузер не может выйти в эфир.',
    notAsked: 'Ведущий сейчас не принимает гостей.',
    notInvited: 'Приглашение больше не действует.',
    noCamera: 'Нет доступа к камере. Разрешите его в настройках или выйдите в эфир только с голосом.',
    noMicrophone: 'Нет доступа к микрофону. Разрешите его в настройках.',
    notOnAir: 'Не получилось выйти в эфир. Проверьте доступ к выбранным устройствам и подключение к сети.',
    cameraNotOn: 'Не удалось включить камеру. Проверьте разрешение на доступ к камере и попробуйте ещё раз.',
    cameraNotOff: 'Не удалось выключить камеру. Попробуйте ещё раз.',
  },
})
