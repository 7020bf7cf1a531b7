/*
 * Names the reasons why a viewer can't go on stage or change their camera there, and words them
 * for the member. Code throws the error with a short key, and the sentence is looked up only when
 * it is shown, in the language of that moment.
 */
import { UserFacingError } from '@/core/errors/user_facing_error'
import type { AppLocalizations } from '@/core/l10n/localizations'
import { texts } from '@/core/l10n/texts'

/**
 * Each key needs a sentence in every language below, since the error looks its text up by it.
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
   * The cause keeps the underlying failure, if there was one; the member's text does not include
   * it.
   */
  constructor(
    readonly trouble: Trouble,
    override readonly cause?: unknown,
  ) {
    // The message is the bare key, such as noCamera, so it is not meant for display.
    super(trouble)
  }

  text(l10n: AppLocalizations) {
    return l10n.of(troubleTexts)[this.trouble]
  }
}

/**
 * May stand below the class, because it is read only when text is called, after the module has
 * loaded.
 */
const troubleTexts = texts({
  en: {
    noRoom: "You can't go on air from this browser. Try another one.",
    notAsked: "The host isn't taking guests right now.",
    notInvited: 'The invitation is no longer valid.',
    noCamera:
      "The camera isn't available: it is not allowed in the settings, or another app is using it. You can join with voice only.",
    noMicrophone:
      "The microphone isn't available: it is not allowed in the settings, or another app is using it.",
    notOnAir: "Couldn't go on air. Check device permissions and your connection.",
    cameraNotOn: "Couldn't turn on the camera. Check camera permission and try again.",
    cameraNotOff: "Couldn't turn off the camera. Try again.",
  },
  ru: {
    noRoom: 'Из этого браузера нельзя выйти в эфир. Попробуйте другой.',
    notAsked: 'Ведущий сейчас не принимает гостей.',
    notInvited: 'Приглашение больше не действует.',
    noCamera:
      'Камера недоступна: нет разрешения в настройках, или её использует другое приложение. Можно выйти в эфир только с голосом.',
    noMicrophone: 'Микрофон недоступен: нет разрешения в настройках, или его использует другое приложение.',
    notOnAir: 'Не получилось выйти в эфир. Проверьте доступ к выбранным устройствам и подключение к сети.',
    cameraNotOn: 'Не удалось включить камеру. Проверьте разрешение на доступ к камере и попробуйте ещё раз.',
    cameraNotOff: 'Не удалось выключить камеру. Попробуйте ещё раз.',
  },
})
