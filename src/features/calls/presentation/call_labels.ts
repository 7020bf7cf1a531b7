import type { AppLocalizations } from '@/core/l10n/localizations'
import { texts } from '@/core/l10n/texts'
import type { CallKind } from '../domain/call_record'

/** What the phone's notifications say of a call. */
export function callLabelsFor(l10n: AppLocalizations, kind: CallKind) {
  const { buttons, ...t } = l10n.of(labels)
  return { buttons, ...t[kind] }
}

// Apart from the other texts of calls, since the service worker loads these at each start.
const labels = texts({
  en: {
    audio: { incoming: 'Incoming voice call', missed: 'Missed call' },
    video: { incoming: 'Incoming video call', missed: 'Missed video call' },
    buttons: { answer: 'Accept', decline: 'Decline' },
  },
  ru: {
    audio: { incoming: 'Входящий аудиозвонок', missed: 'Пропущенный звонок' },
    video: { incoming: 'Входящий видеозвонок', missed: 'Пропущенный видеозвонок' },
    buttons: { answer: 'Принять', decline: 'Отклонить' },
  },
})
