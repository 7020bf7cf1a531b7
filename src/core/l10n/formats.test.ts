/*
 * Checks plural forms, dates, ages, sizes, counts and durations, mostly as pairs of an English and
 * a Russian result. The clock is faked and set to one Sunday afternoon before each test, so that
 * relative days and ages have fixed answers. Some tests move the clock or the time zone; both are
 * put back afterwards. The two localizations are shared by the tests, and so are the Intl
 * formatters that they keep once made.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import { createScope, override } from '@/platform/container/container'
import { countedTexts } from './counted_texts'
import { AppLocalizations, appLocaleProvider, shownLocalizationsProvider } from './localizations'
import { plural } from './texts'
import { formatHoursMinutesSeconds, formatMinutesSeconds, formatMinutesSecondsTenths } from './time_formats'

const en = new AppLocalizations('en')
const ru = new AppLocalizations('ru')
/**
 * Returns English first, then Russian, the order in which the tables list their expected values.
 */
const inBoth = (say: (l10n: AppLocalizations) => string) => [say(en), say(ru)]

const seconds = (n: number) => n * 1000
const minutes = (n: number) => n * seconds(60)
const hours = (n: number) => n * minutes(60)

/**
 * Read before any test changes it, so that afterEach can restore it.
 */
const timeZone = process.env.TZ

beforeEach(() => {
  vi.useFakeTimers()
  // Months count from 0, so this is January 5.
  vi.setSystemTime(new Date(2025, 0, 5, 14, 7)) // a Sunday
})

afterEach(() => {
  vi.useRealTimers()
  // Assigning undefined to an environment variable would store the string “undefined”, so a zone
  // that was not set has to be deleted.
  if (timeZone === undefined) delete process.env.TZ
  else process.env.TZ = timeZone
})

describe('counts choose their form', () => {
  test('in Russian', () => {
    const formOf = (n: number) => plural(n, { one: 'one', few: 'few', many: 'many' })
    // The last digit decides, except for 11 to 14 in the last two digits: 21 and 101 are one, but
    // 11 and 111 are many.
    expect([0, 1, 2, 4, 5, 11, 12, 14, 21, 22, 25, 101, 111, 112].map(formOf).join(' ')).toBe(
      'many one few few many many many many one few many one many many',
    )
  })

  // 21 tells the languages apart: English takes its plural there, Russian its singular.
  test.each([
    [countedTexts.en.typeAtLeast(1), 'Type at least 1 letter'],
    [countedTexts.en.typeAtLeast(21), 'Type at least 21 letters'],
    [countedTexts.ru.typeAtLeast(21), 'Введите хотя бы 21 букву'],
    [countedTexts.en.followRequests(0), '0 follow requests'],
    [countedTexts.ru.followRequests(2), '2 запроса на подписку'],
    [countedTexts.ru.usernameRule(3, 30), 'От 3 до 30 символов: латиница, цифры, _ и .'],
    [countedTexts.ru.usernameRule(3, 21), 'От 3 до 21 символа: латиница, цифры, _ и .'],
    [countedTexts.ru.reactions(12345), '12345 реакций'],
  ])('%s', (said, expected) => expect(said).toBe(expected))
})

test.each([
  ['date and time', new Date(2025, 0, 5, 14, 7), '1/5/2025, 14:07', '05.01.2025, 14:07'],
  ['evening', new Date(2025, 10, 25, 21, 5), '11/25/2025, 21:05', '25.11.2025, 21:05'],
])('%s', (_, time, ...expected) => expect(inBoth(l10n => l10n.formatDateTime(time))).toEqual(expected))

// Days are counted by the calendar. January 6 lies ahead and gives -1, which is shown as a time
// like today. December 30 is six days back and still has its weekday; December 29 is seven back
// and gets a date, as its weekday would be today's.
test.each([
  [new Date(2025, 0, 5, 9, 30), '09:30', '09:30'],
  [new Date(2025, 0, 6, 9, 30), '09:30', '09:30'],
  [new Date(2025, 0, 4, 0, 0), 'Yesterday', 'Вчера'],
  [new Date(2025, 0, 2, 23, 59), 'Thu', 'Чт'],
  [new Date(2024, 11, 30, 12), 'Mon', 'Пн'],
  [new Date(2024, 11, 29, 12), '12/29', '29.12'],
])('%s, seen on that Sunday', (time, ...expected) =>
  expect(inBoth(l10n => l10n.formatRelativeDay(time))).toEqual(expected),
)

// January 3 is two days back, past the two names there are, so the full date is shown.
test.each([
  [new Date(2025, 0, 5, 9, 30), 'Today, 09:30', 'Сегодня, 09:30'],
  [new Date(2025, 0, 4, 23, 59), 'Yesterday, 23:59', 'Вчера, 23:59'],
  [new Date(2025, 0, 3, 12), '1/3/2025, 12:00', '03.01.2025, 12:00'],
])('a post of %s, seen on that Sunday', (time, ...expected) =>
  expect(inBoth(l10n => l10n.formatRecentTime(time))).toEqual(expected),
)

// Berlin put its clocks forward on March 30, 2025 and back on October 26. Dividing elapsed hours
// by 24 would go wrong around both days.
test('yesterday is the day before, also when a clock change made it longer or shorter', () => {
  process.env.TZ = 'Europe/Berlin'
  const seen = (now: Date, time: Date) => {
    vi.setSystemTime(now)
    return en.formatRelativeDay(time)
  }
  expect(seen(new Date(2025, 2, 31, 8), new Date(2025, 2, 30, 8))).toBe('Yesterday') // of 23 hours
  // Only 47 hours lie between these two times, yet two calendar days do, so the weekday is
  // expected and not “Yesterday”.
  expect(seen(new Date(2025, 2, 31, 8), new Date(2025, 2, 29, 8))).toBe('Sat')
  expect(seen(new Date(2025, 9, 27, 8), new Date(2025, 9, 26, 0, 30))).toBe('Yesterday') // of 25 hours
})

// The formatter made in the first zone is used again in the second. The date stays January 5
// because the local calendar day is turned into a UTC midnight and formatted in UTC.
test('a long date is the local one, also after the phone travelled', () => {
  const local = () => inBoth(l10n => l10n.formatLongDate(new Date(2025, 0, 5)))
  const expected = ['January 5, 2025', '5 января 2025\u202fг.']
  for (const zone of ['Pacific/Honolulu', 'Pacific/Auckland']) {
    process.env.TZ = zone
    expect(local()).toEqual(expected)
  }
})

// A time in the future, as from a clock that runs ahead, counts as now. Units are cut off, not
// rounded: a millisecond short of 24 hours is still 23h.
test.each([
  [seconds(30), 'now', 'сейчас'],
  [-minutes(5), 'now', 'сейчас'],
  [minutes(5), '5m', '5\u00a0мин'],
  [minutes(60), '1h', '1\u00a0ч'],
  [hours(24) - 1, '23h', '23\u00a0ч'],
  [hours(24), '1d', '1\u00a0д'],
  [hours(24 * 400), '400d', '400\u00a0д'],
])('the age of what happened %i ms ago', (ago, ...expected) =>
  expect(inBoth(l10n => l10n.formatShortAge(new Date(Date.now() - ago)))).toEqual(expected),
)

// Kilobytes round up, so 1025 bytes make 2 KB, and the last byte below a mebibyte gives 1024 KB.
// From 1,048,576 bytes on, megabytes have one decimal, with a comma in Russian.
test.each([
  [0, '0 KB', '0 КБ'],
  [1025, '2 KB', '2 КБ'],
  [1_048_575, '1024 KB', '1024 КБ'],
  [1_048_576, '1.0 MB', '1,0 МБ'],
  [2_147_483_648, '2048.0 MB', '2048,0 МБ'],
])('%i bytes', (bytes, ...expected) => expect(inBoth(l10n => l10n.formatFileSize(bytes))).toEqual(expected))

test.each([
  [999, '999', '999'],
  [1234, '1.2K', '1,2\u00a0тыс.'],
  [15_300, '15.3K', '15,3\u00a0тыс.'],
  [1_500_000, '1.5M', '1,5\u00a0млн'],
  [2_000_000_000, '2B', '2\u00a0млрд'],
])('%i in short', (n, ...expected) => expect(inBoth(l10n => l10n.formatCompactCount(n))).toEqual(expected))

// Russian groups are parted by no-break spaces, at which a line cannot wrap.
test('the groups of a count stay in one line', () =>
  expect(inBoth(l10n => l10n.formatCount(1_234_567))).toEqual(['1,234,567', '1\u00a0234\u00a0567']))

// Only the last format has hours; the others let minutes run on to 120:00. A tenth of zero is left
// out, so 65.04 seconds read 1:05.
test.each([
  [formatMinutesSeconds, seconds(65), '1:05'],
  [formatMinutesSeconds, hours(2), '120:00'],
  [formatMinutesSecondsTenths, seconds(65.3), '1:05.3'],
  [formatMinutesSecondsTenths, seconds(65.04), '1:05'],
  [formatHoursMinutesSeconds, seconds(65), '1:05'],
  [formatHoursMinutesSeconds, seconds(3725), '1:02:05'],
  [formatHoursMinutesSeconds, hours(10), '10:00:00'],
])('%o of %i ms', (format, length, expected) => expect(format(length)).toBe(expected))

// The listener hears a new localization with each full hour. Ten hours from 14:07 end at 00:07,
// just past the midnight refresh; the Set folds the repeated answers into one of each.
test('what was written today is said to be of yesterday at midnight, wherever it still shows', async () => {
  const scope = createScope({ overrides: [override(appLocaleProvider, () => 'en')] })
  const written = new Date()
  const said: string[] = []
  const say = () => said.push(scope.read(shownLocalizationsProvider).formatRelativeDay(written))
  say()
  scope.listen(shownLocalizationsProvider, say)
  await vi.advanceTimersByTimeAsync(hours(10))
  expect([...new Set(said)]).toEqual(['14:07', 'Yesterday'])
  scope.dispose()
})
