import type { AppLocalizations } from '@/core/l10n/localizations'
import { texts } from '@/core/l10n/texts'
import { formatHourMinute } from '@/core/l10n/time_formats'
import { provider } from '@/platform/container/container'
import { after } from '@/platform/time/timers'
import type { PeerPresence } from '../domain/peer_presence'

const minute = 60_000

/** The time, anew every minute: for words that grow old. */
export const presenceClockProvider = provider('presenceClock', ref => {
  ref.onDispose(after(minute, () => ref.invalidateSelf()))
  return new Date()
})

/** Whether somebody is there, in words. Undefined when there is nothing to say. */
export function presenceLabel(
  l10n: AppLocalizations,
  presence: PeerPresence | undefined,
  now: Date,
): string | undefined {
  const t = l10n.of(presenceTexts)
  if (presence?.kind === 'online') return t.online
  if (presence?.kind !== 'lastSeen' || !presence.at) return undefined
  const { at } = presence
  const minutes = Math.floor((now.getTime() - at.getTime()) / minute)
  if (minutes < 1) return t.justNow
  if (minutes < 60) return t.minutesAgo(minutes)
  if (at >= startOfDay(now)) return t.today(formatHourMinute(at))
  if (at >= startOfDay(now, -1)) return t.yesterday(formatHourMinute(at))
  return t.earlier(l10n.formatMonthDay(at))
}

const startOfDay = (time: Date, days = 0) =>
  new Date(time.getFullYear(), time.getMonth(), time.getDate() + days)

const presenceTexts = texts({
  en: {
    online: 'online',
    justNow: 'last seen just now',
    minutesAgo: (n: number) => `last seen ${n} min ago`,
    today: (time: string) => `last seen today at ${time}`,
    yesterday: (time: string) => `last seen yesterday at ${time}`,
    earlier: (date: string) => `last seen ${date}`,
  },
  ru: {
    online: 'в сети',
    justNow: 'был(а) в сети только что',
    minutesAgo: n => `был(а) в сети ${n} мин назад`,
    today: time => `был(а) в сети сегодня в ${time}`,
    yesterday: time => `был(а) в сети вчера в ${time}`,
    earlier: date => `был(а) в сети ${date}`,
  },
})
