import { provider, type Ref } from '@/platform/container/container'
import { preferredLocalesProvider } from '@/platform/screen/locales'
import { after } from '@/platform/time/timers'
import { appLanguageProvider } from './language'
import { type LocaleName, type Texts, texts } from './texts'
import { formatHourMinute, twoDigits } from './time_formats'

const minute = 60_000
const day = 24 * 60 * minute
const mebibyte = 1024 * 1024

/** One language: the words that screens bring along, and the formats of dates, sizes and counts. */
export class AppLocalizations {
  readonly localeName: LocaleName

  // Making an Intl object costs a phone more than a hundred uses of it.
  #longDate?: Intl.DateTimeFormat
  #monthDay?: Intl.DateTimeFormat
  #count?: Intl.NumberFormat
  #compactCount?: Intl.NumberFormat

  constructor(localeName: LocaleName) {
    this.localeName = localeName
  }

  of<T>(texts: Texts<T>): T {
    return texts[this.localeName]
  }

  formatDateTime(time: Date): string {
    const date = this.of(formats).date(time.getDate(), time.getMonth() + 1, time.getFullYear())
    return `${date}, ${formatHourMinute(time)}`
  }

  /** As in "Today, 13:59"; the date from the day before yesterday on. */
  formatRecentTime(time: Date): string {
    const { today, yesterday } = this.of(formats)
    const name = [today, yesterday][daysSince(time)]
    return name ? `${name}, ${formatHourMinute(time)}` : this.formatDateTime(time)
  }

  formatLongDate(date: Date): string {
    this.#longDate ??= new Intl.DateTimeFormat(this.localeName, {
      year: 'numeric',
      month: 'long',
      day: 'numeric',
      // A formatter keeps the time zone that it was made in; the phone may travel.
      timeZone: 'UTC',
    })
    return this.#longDate.format(calendarDay(date)).replace(/\sг\.$/, '\u202fг.')
  }

  /** As in "Mar 5". */
  formatMonthDay(date: Date): string {
    this.#monthDay ??= new Intl.DateTimeFormat(this.localeName, {
      month: 'short',
      day: 'numeric',
      timeZone: 'UTC',
    })
    return this.#monthDay.format(calendarDay(date))
  }

  formatRelativeDay(time: Date): string {
    const { yesterday, weekdays, dayMonth } = this.of(formats)
    const days = daysSince(time)
    if (days < 1) return formatHourMinute(time)
    if (days === 1) return yesterday
    if (days > 6) return dayMonth(time.getDate(), time.getMonth() + 1)
    return weekdays[time.getDay()]!
  }

  formatShortAge(time: Date): string {
    const { now, minutesAgo, hoursAgo, daysAgo } = this.of(formats)
    const minutes = Math.floor((Date.now() - time.getTime()) / minute)
    if (minutes < 1) return now
    if (minutes < 60) return minutesAgo(minutes)
    if (minutes < 24 * 60) return hoursAgo(Math.floor(minutes / 60))
    return daysAgo(Math.floor(minutes / 60 / 24))
  }

  formatFileSize(bytes: number): string {
    const { kilobytes, megabytes } = this.of(formats)
    return bytes < mebibyte ? kilobytes(Math.ceil(bytes / 1024)) : megabytes((bytes / mebibyte).toFixed(1))
  }

  formatCount(n: number): string {
    this.#count ??= new Intl.NumberFormat(this.localeName)
    return this.#count.format(n)
  }

  formatCompactCount(n: number): string {
    this.#compactCount ??= new Intl.NumberFormat(this.localeName, {
      notation: 'compact',
      maximumFractionDigits: 1,
    })
    return this.#compactCount.format(n)
  }
}

/** What the phone prefers of the languages that the app speaks. */
export const phoneLocaleProvider = provider<LocaleName>('phoneLocale', ref => {
  const languages = ref.watch(preferredLocalesProvider).map(locale => locale.split('-')[0])
  return languages.find(language => language === 'en' || language === 'ru') ?? 'en'
})

/** The language that the app speaks now: the member's choice, or the phone's. */
export const appLocaleProvider = provider<LocaleName>(
  'appLocale',
  ref => {
    const choice = ref.watch(appLanguageProvider).value ?? 'system'
    return choice === 'system' ? ref.watch(phoneLocaleProvider) : choice
  },
  { keepAlive: true },
)

export const localizationsProvider = provider(
  'localizations',
  ref => new AppLocalizations(ref.watch(appLocaleProvider)),
  { keepAlive: true },
)

/** For what stays on the screen: times that pass are told anew with each hour, also after the phone has slept. */
export const shownLocalizationsProvider = provider('shownLocalizations', ref => {
  const nextHour = new Date().setMinutes(60, 0, 0)
  ref.onDispose(after(nextHour - Date.now(), () => ref.invalidateSelf()))
  return new AppLocalizations(ref.watch(appLocaleProvider))
})

/** For words that no screen waits for, such as a notification's: the member's choice may not be read yet. */
export async function readAppLocalizations(scope: Pick<Ref, 'read'>): Promise<AppLocalizations> {
  await scope.read(appLanguageProvider.controller).restored
  return scope.read(localizationsProvider)
}

const calendarDay = (time: Date) => Date.UTC(time.getFullYear(), time.getMonth(), time.getDate())

/** Calendar days, not elapsed hours: the day of a clock change has 23 or 25. */
const daysSince = (time: Date) => (calendarDay(new Date()) - calendarDay(time)) / day

const formats = texts({
  en: {
    date: (day: number, month: number, year: number) => `${month}/${day}/${year}`,
    dayMonth: (day: number, month: number) => `${month}/${day}`,
    today: 'Today',
    yesterday: 'Yesterday',
    weekdays: ['Sun', 'Mon', 'Tue', 'Wed', 'Thu', 'Fri', 'Sat'],
    now: 'now',
    minutesAgo: (n: number) => `${n}m`,
    hoursAgo: (n: number) => `${n}h`,
    daysAgo: (n: number) => `${n}d`,
    kilobytes: (n: number) => `${n} KB`,
    megabytes: (n: string) => `${n} MB`,
  },
  ru: {
    date: (day, month, year) => `${twoDigits(day)}.${twoDigits(month)}.${year}`,
    dayMonth: (day, month) => `${twoDigits(day)}.${twoDigits(month)}`,
    today: 'Сегодня',
    yesterday: 'Вчера',
    weekdays: ['Вс', 'Пн', 'Вт', 'Ср', 'Чт', 'Пт', 'Сб'],
    now: 'сейчас',
    minutesAgo: n => `${n}\u00a0мин`,
    hoursAgo: n => `${n}\u00a0ч`,
    daysAgo: n => `${n}\u00a0д`,
    kilobytes: n => `${n} КБ`,
    megabytes: n => `${n.replace('.', ',')} МБ`,
  },
})
