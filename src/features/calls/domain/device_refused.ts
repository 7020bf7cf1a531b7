/*
 * Turns a `CaptureError` into an error with a text for the member. The device chooses the group of
 * texts and the kind of the cause the sentence in it, in the language of the given `l10n`.
 */
import { UserFacingError } from '@/core/errors/user_facing_error'
import type { AppLocalizations } from '@/core/l10n/localizations'
import { texts } from '@/core/l10n/texts'
import type { CaptureError } from '@/platform/capture/lent_device'

/** The member cannot be heard or seen in a call. */
export class DeviceRefused extends UserFacingError {
  override readonly name = 'DeviceRefused'

  constructor(
    private readonly device: 'microphone' | 'camera',
    override readonly cause: CaptureError,
  ) {
    // The message is in English whatever the member's language, such as 'The camera is denied'.
    // What the member reads comes from `text`.
    super(`The ${device} is ${cause.kind}`)
  }

  text(l10n: AppLocalizations) {
    return l10n.of(refusalTexts)[this.device][this.cause.kind]
  }
}

/**
 * Both devices need a sentence for each kind of `CaptureError`, in both languages, as `text` looks
 * them up without a fallback.
 */
const refusalTexts = texts({
  en: {
    microphone: {
      denied: 'To talk in calls, allow microphone access in the settings.',
      unavailable: "The microphone isn't available. Another app may be using it.",
    },
    camera: {
      denied: 'To be seen in calls, allow camera access in the settings.',
      unavailable: "The camera isn't available. Another app may be using it.",
    },
  },
  ru: {
    microphone: {
      denied: 'Чтобы разговаривать, разрешите доступ к микрофону в настройках.',
      unavailable: 'Микрофон недоступен. Возможно, его использует другое приложение.',
    },
    camera: {
      denied: 'Чтобы собеседник вас видел, разрешите доступ к камере в настройках.',
      unavailable: 'Камера недоступна. Возможно, её использует другое приложение.',
    },
  },
})
