import { UserFacingError } from '@/core/errors/user_facing_error'
import type { AppLocalizations } from '@/core/l10n/localizations'
import { texts } from '@/core/l10n/texts'
import { ApiException } from '@/core/network/api_exception'
import type { LiveMedia } from '../../domain/live_media'

type Trouble = 'noCamera' | 'noMicrophone' | 'couldNotConnect' | 'connectionLost'

/** What goes wrong on the host's phone, or between it and the stream. */
export class LiveHostTrouble extends UserFacingError {
  override readonly name = 'LiveHostTrouble'

  constructor(readonly trouble: Trouble) {
    super(trouble)
  }

  text(l10n: AppLocalizations) {
    return l10n.of(troubleTexts)[this.trouble]
  }
}

/** The host's side of one stream, from the first look at the own picture to the end. */
export interface LiveHostState {
  readonly phase: 'opening' | 'preview' | 'starting' | 'live' | 'reconnecting' | 'ended'
  /** How far the service has taken note of an end that the host asked for. */
  readonly endProgress: 'none' | 'pending' | 'confirmed' | 'failed'
  /** Once the camera is open. */
  readonly media?: LiveMedia | undefined
  readonly streamId?: string
  readonly microphoneOn: boolean
  readonly endedBy?: UserFacingError
}

/** Whether the stream may still wait for its host. */
export function offersRestart({ endedBy }: Pick<LiveHostState, 'endedBy'>) {
  if (endedBy instanceof LiveHostTrouble) return endedBy.trouble !== 'noCamera'
  return endedBy instanceof ApiException && restartable.includes(endedBy.code)
}

const restartable: (string | undefined)[] = ['live_elsewhere', 'live_preparation_expired']

const troubleTexts = texts({
  en: {
    noCamera: 'No access to the camera. Allow it in the settings.',
    noMicrophone:
      "The microphone isn't available: it is not allowed in the settings, or another app is using it.",
    couldNotConnect: "Couldn't connect to the stream",
    connectionLost: 'Connection lost',
  },
  ru: {
    noCamera: 'Нет доступа к камере. Разрешите его в настройках.',
    noMicrophone: 'Микрофон недоступен: нет разрешения в настройках, или его использует другое приложение.',
    couldNotConnect: 'Не удалось подключиться к эфиру',
    connectionLost: 'Соединение потеряно',
  },
})
