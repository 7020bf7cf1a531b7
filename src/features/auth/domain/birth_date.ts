import { twoDigits } from '@/core/l10n/time_formats'

/** A calendar day, written YYYY-MM-DD, without a time zone. */
export type Day = string

const earliest: Day = '1900-01-01'

export const dayOf = (time: Date): Day =>
  `${time.getFullYear()}-${twoDigits(time.getMonth() + 1)}-${twoDigits(time.getDate())}`

/** Whole years. Who was born on 29 February grows older on 1 March when there is no such day. */
export function ageOn(today: Day, birthDate: Day): number {
  const years = Number(today.slice(0, 4)) - Number(birthDate.slice(0, 4))
  return today.slice(5) < birthDate.slice(5) ? years - 1 : years
}

/** People type only the digits; what stands between them comes by itself, and is left alone when they correct it. */
export function typeDate(before: string, typed: string, separator: string): string {
  if (typed.length <= before.length || !typed.startsWith(before)) return typed.replace(/[^\d./]/g, '')
  const parts = typed.split(/\D+/)
  const last = parts.pop()!
  const digits = parts.map(part => part.padStart(2, '0')).join('') + last
  return [digits.slice(0, 2), digits.slice(2, 4), digits.slice(4, 8)]
    .filter((part, i) => part !== '' || digits.length === i * 2)
    .join(separator)
}

/** Undefined when it is incomplete, or there is no such day. */
export function readDate(typed: string): Day | undefined {
  const [, first, separator, second, year] = /^(\d{1,2})([./])(\d{1,2})[./](\d{4})$/.exec(typed) ?? []
  if (!year) return undefined
  const isMonthFirst = separator === '/' && Number(first) <= 12
  const [month, day] = isMonthFirst ? [first!, second!] : [second!, first!]
  const time = new Date(Number(year), Number(month) - 1, Number(day))
  const read = `${year}-${month.padStart(2, '0')}-${day.padStart(2, '0')}`
  return dayOf(time) === read && read >= earliest ? read : undefined
}
