// Times that read the same in every language. Lengths are in milliseconds.

const second = 1000
const minute = 60 * second
const hour = 60 * minute

export const twoDigits = (n: number) => String(n).padStart(2, '0')

export const formatHourMinute = (time: Date) =>
  `${twoDigits(time.getHours())}:${twoDigits(time.getMinutes())}`

/**
 * Minutes have no upper limit: two hours read 120:00.
 */
export function formatMinutesSeconds(length: number): string {
  return `${Math.floor(length / minute)}:${twoDigits(Math.floor(length / second) % 60)}`
}

/**
 * The tenth is cut off, not rounded, and left out when zero: 65,300 ms read 1:05.3, but 65,040 ms
 * read 1:05.
 */
export function formatMinutesSecondsTenths(length: number): string {
  const tenths = Math.floor(length / 100) % 10
  return formatMinutesSeconds(length) + (tenths ? `.${tenths}` : '')
}

/**
 * Hours appear from one full hour on: 3,725,000 ms are 62 minutes and 5 seconds, and read 1:02:05.
 */
export function formatHoursMinutesSeconds(length: number): string {
  if (length < hour) return formatMinutesSeconds(length)
  return `${Math.floor(length / hour)}:${twoDigits(Math.floor(length / minute) % 60)}:${twoDigits(Math.floor(length / second) % 60)}`
}
