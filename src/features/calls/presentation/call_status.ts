/*
 * Puts a call session into words: one function says what the call is at, the other whom it is
 * with. Both take the localizations as an argument and use no hooks, so code outside components
 * can call them too.
 */
import { userFacingMessage } from '@/core/errors/user_facing_error'
import type { AppLocalizations } from '@/core/l10n/localizations'
import { texts } from '@/core/l10n/texts'
import type { CallEnd, CallSession } from '../domain/call_session'

/** What a call is at, in words. Nothing while both talk: then its clock tells. */
export function callStatus(l10n: AppLocalizations, session: CallSession): string | undefined {
  const t = l10n.of(statusTexts)
  switch (session.phase) {
    // The app was opened for a call that it does not know yet.
    case 'idle':
      return t.connecting
    case 'dialing':
      return t.calling
    case 'incoming':
      // The only text that depends on the kind of call, hence nested by audio and video.
      return t.incoming[session.call.kind]
    case 'answering':
      return t.connecting
    case 'active':
      // A line that is not connected names its own text: 'reconnecting' gives 'Reconnecting…'.
      return session.line === 'connected' ? undefined : t[session.line]
    case 'finished':
      // A string is one of the known ends and serves as the key of its text; anything else is an
      // error, which gets its own message.
      return typeof session.outcome === 'string'
        ? t[session.outcome]
        : userFacingMessage(l10n, session.outcome)
  }
}

/** Whom the member talks to. */
export function callPeerName(l10n: AppLocalizations, session: CallSession): string {
  const t = l10n.of(peerTexts)
  // With neither a peer nor a call there is nobody to name, so the general word stands in. A call
  // whose peer is missing falls through to 'Account unavailable'.
  if (session.phase === 'idle' || !(session.peer || session.call)) return t.call
  return session.peer?.displayName ?? t.unavailable
}

export const peerTexts = texts({
  en: { call: 'Call', unavailable: 'Account unavailable' },
  ru: { call: 'Звонок', unavailable: 'Аккаунт недоступен' },
})

/**
 * Extending the record of ends makes the type checker ask for a text whenever CallEnd gains a
 * value.
 */
interface StatusTexts extends Record<CallEnd, string> {
  calling: string
  connecting: string
  reconnecting: string
  incoming: { audio: string; video: string }
}

const statusTexts = texts<StatusTexts>({
  en: {
    calling: 'Calling…',
    connecting: 'Connecting…',
    reconnecting: 'Reconnecting…',
    incoming: { audio: 'Incoming voice call', video: 'Incoming video call' },
    cancelled: 'Call cancelled',
    ended: 'Call ended',
    declined: 'Call declined',
    noAnswer: 'No answer',
    missed: 'Missed call',
    couldNotConnect: "Couldn't connect",
    connectionLost: 'Connection lost',
  },
  ru: {
    calling: 'Вызов…',
    connecting: 'Соединение…',
    reconnecting: 'Переподключение…',
    incoming: { audio: 'Входящий аудиозвонок', video: 'Входящий видеозвонок' },
    cancelled: 'Звонок отменён',
    ended: 'Звонок завершён',
    declined: 'Звонок отклонён',
    noAnswer: 'Нет ответа',
    missed: 'Пропущенный звонок',
    couldNotConnect: 'Не удалось подключиться',
    connectionLost: 'Соединение потеряно',
  },
})
