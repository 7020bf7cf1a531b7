/*
 * Builds validators for request data out of small functions that either return the typed value or
 * throw. The combinators for lists, dictionaries and objects call the checks they are given and
 * pass a name down, so that the message says which member is wrong. A failed check throws the
 * private Wrong, and expect, the way in for route code, turns that into a 400 refusal. A check
 * that is called without expect lets Wrong escape to its caller.
 */
import { Refusal } from './refusal'

/** Reads one value of what somebody sent, or throws a sentence that names what is wrong with it. */
export type Check<T> = (value: unknown, name: string) => T

type Optional<T> = Check<T | undefined> & { optional: true }
type Checks = Record<string, Check<unknown>>
/**
 * Splits the members by the optional marker: a marked one gets a question mark and loses undefined
 * from its type, because object leaves such a member out instead of setting it to undefined.
 */
type Checked<C extends Checks> = {
  [K in keyof C as C[K] extends { optional: true } ? never : K]: ReturnType<C[K]>
} & {
  [K in keyof C as C[K] extends { optional: true } ? K : never]?: Exclude<ReturnType<C[K]>, undefined>
}

/**
 * Tells bad input from a bug: expect turns only this class into a refusal and throws anything else
 * on.
 */
class Wrong extends Error {}

export const uuidPattern = /^[0-9a-f]{8}-[0-9a-f]{4}-[0-9a-f]{4}-[0-9a-f]{4}-[0-9a-f]{12}$/i

const letters = new Intl.Segmenter()

/** The longest emoji need 41; a letter buried under hundreds of marks would stop every phone that draws it. */
const mostBytesOfLetter = 64

export function text({
  min = 0,
  max = 10_000,
  pattern,
}: {
  min?: number
  max?: number
  pattern?: RegExp
} = {}): Check<string> {
  return (value, name) => {
    if (typeof value !== 'string') throw new Wrong(`${name} must be text`)
    // As people count: an emoji is one, however it is put together.
    const all = Array.from(letters.segment(value), each => each.segment)
    if (all.length < min || all.length > max) throw new Wrong(`${name} must have ${min} to ${max} characters`)
    if (all.some(each => Buffer.byteLength(each) > mostBytesOfLetter))
      throw new Wrong(`${name} has a character of more than ${mostBytesOfLetter} bytes`)
    // A pattern without ^ and $ would accept a match anywhere in the value, and one with the g
    // flag would carry its position over from one call to the next.
    if (pattern && !pattern.test(value)) throw new Wrong(`${name} is malformed`)
    return value
  }
}

export const uuid = text({ pattern: uuidPattern })

export function number(min: number, max: number): Check<number> {
  return (value, name) => {
    // The range is tested as a negated whole so that NaN, for which both comparisons are false, is
    // refused too.
    if (typeof value !== 'number' || !(value >= min && value <= max))
      throw new Wrong(`${name} must be a number from ${min} to ${max}`)
    return value
  }
}

export function integer(min: number, max = Number.MAX_SAFE_INTEGER): Check<number> {
  return (value, name) => {
    if (typeof value !== 'number' || !Number.isInteger(value) || value < min || value > max)
      throw new Wrong(`${name} must be a whole number from ${min} to ${max}`)
    return value
  }
}

export const flag: Check<boolean> = (value, name) => {
  if (typeof value !== 'boolean') throw new Wrong(`${name} must be true or false`)
  return value
}

export function oneOf<const T extends string | number>(...allowed: readonly T[]): Check<T> {
  return (value, name) => {
    const found = allowed.find(each => each === value)
    if (found === undefined) throw new Wrong(`${name} must be one of ${allowed.join(', ')}`)
    return found
  }
}

export function list<T>(item: Check<T>, max = 1000): Check<T[]> {
  return (value, name) => {
    if (!Array.isArray(value) || value.length > max)
      throw new Wrong(`${name} must be a list of at most ${max}`)
    // Items are named by position: a bad third item of "ids" is reported as "ids[2]".
    return value.map((each, index) => item(each, `${name}[${index}]`))
  }
}

export const anything: Check<unknown> = value => value

export const record: Check<Record<string, unknown>> = (value, name) => {
  // typeof says 'object' for null and for arrays as well, so both need a test of their own.
  if (typeof value !== 'object' || value === null || Array.isArray(value))
    throw new Wrong(`${name} must be an object`)
  return { ...value }
}

export function dictionary<T>(check: Check<T>): Check<Record<string, T>> {
  return (value, name) =>
    Object.fromEntries(Object.entries(record(value, name)).map(([key, each]) => [key, check(each, key)]))
}

export function nullable<T>(check: Check<T>): Check<T | null> {
  return (value, name) => (value === null ? null : check(value, name))
}

/**
 * Lets undefined through, but not null, which still goes to the inner check; nullable does the
 * reverse.
 */
export function optional<T>(check: Check<T>): Optional<T> {
  const read = (value: unknown, name: string) => (value === undefined ? undefined : check(value, name))
  return Object.assign(read, { optional: true as const })
}

/** An object with these members and no others: a misspelt or superfluous one is somebody's mistake. */
export function object<C extends Checks>(checks: C): Check<Checked<C>> {
  return (value, name) => {
    const source = record(value, name)
    // Own members only: with "in", a sent member called "toString" would count as known through
    // the prototype.
    for (const key of Object.keys(source))
      if (!Object.hasOwn(checks, key)) throw new Wrong(`${name} has an unknown member ${key}`)
    const read = Object.entries(checks).map(([key, check]) => [key, check(source[key], key)] as const)
    // A missing required member reaches its check as undefined and fails there. What still comes
    // out undefined is dropped, so a member that was not sent is absent from the result.
    return Object.fromEntries(read.filter(([, each]) => each !== undefined)) as Checked<C>
  }
}

/** Reads what was sent with a request, or refuses the request. */
export function expect<T>(check: Check<T>, value: unknown, name = 'body'): T {
  try {
    return check(value, name)
  } catch (error) {
    if (error instanceof Wrong) throw new Refusal(400, 'invalid_request', {}, error.message)
    throw error
  }
}
