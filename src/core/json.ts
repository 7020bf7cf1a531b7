import { keptToItself } from './directions'
import { reporter } from './errors/reporter'
import { type ApiEnum, byApiName, UnknownApiValue } from './network/api_enum'

export type JsonObject = { readonly [key: string]: unknown }
export type Reader<T> = (json: Json) => T

/** Outside data has another form than agreed. The message names the place, never the data. */
export class FormatError extends Error {
  override readonly name = 'FormatError'
}

/**
 * Reads an object that came from outside, member by member. A missing or wrong one fails by its full path,
 * as in "posts[3].id: expected text". Through `optional`, a member may also be absent or null.
 *
 *     const readPost = (json: Json): Post =>
 *       present({ id: json.text('id'), author: json.object('author', readMember), place: json.optional.text('place') })
 */
export class Json<Absent = never> {
  private constructor(
    readonly raw: JsonObject,
    private readonly path: string,
    private readonly mayLack: boolean,
  ) {}

  static of(value: unknown, path = ''): Json {
    if (!isJsonObject(value)) throw new FormatError(path ? `${path}: expected object` : 'expected object')
    return new Json(value, path, false)
  }

  get optional(): Json<undefined> {
    return new Json<undefined>(this.raw, this.path, true)
  }

  get keys(): string[] {
    return Object.keys(this.raw)
  }

  text(key: string): string | Absent {
    return this.value(key, 'text', value => (typeof value === 'string' ? drawable(value) : undefined))
  }

  integer(key: string): number | Absent {
    return this.value(key, 'integer', value => (Number.isSafeInteger(value) ? (value as number) : undefined))
  }

  number(key: string): number | Absent {
    return this.value(key, 'number', asNumber)
  }

  boolean(key: string): boolean | Absent {
    return this.value(key, 'true or false', value => (typeof value === 'boolean' ? value : undefined))
  }

  /** A moment, written as an ISO 8601 date and time. */
  time(key: string): Date | Absent {
    return this.value(key, 'date and time', parseTime)
  }

  /** An absolute address. */
  url(key: string): URL | Absent {
    return this.value(key, 'address', value =>
      typeof value === 'string' && URL.canParse(value) ? new URL(value) : undefined,
    )
  }

  /** An unknown name fails with `UnknownApiValue`. */
  enum<const T extends string>(key: string, members: ApiEnum<T>): T | Absent {
    return this.value(key, 'text', value =>
      typeof value === 'string' ? byApiName(members, value, this.pathOf(key)) : undefined,
    )
  }

  object(key: string): Json | Absent
  object<T>(key: string, read: Reader<T>): T | Absent
  object<T>(key: string, read?: Reader<T>): Json | T | Absent {
    return this.value(key, 'object', value => {
      if (!isJsonObject(value)) return undefined
      const json = Json.of(value, this.pathOf(key))
      return read ? read(json) : json
    })
  }

  /** Absent also when it has an enumeration's member that only a newer app knows: what is around it is still good. */
  known<T>(key: string, read: Reader<T>): T | undefined {
    return this.optional.object(key, ifKnown(read))?.[0]
  }

  /** Lacks the items with an enumeration's member that only a newer app knows: the others are still good. */
  list<T>(key: string, read: Reader<T>): T[] | Absent {
    return this.#list(key, read, readList)
  }

  /** For a list that would be wrong without one of its items: then the object around it cannot be read either. */
  wholeList<T>(key: string, read: Reader<T>): T[] | Absent {
    return this.#list(key, read, readWholeList)
  }

  #list<T>(key: string, read: Reader<T>, readAll: typeof readList): T[] | Absent {
    return this.value(key, 'list', value =>
      Array.isArray(value) ? readAll(value, read, this.pathOf(key)) : undefined,
    )
  }

  texts(key: string): string[] | Absent {
    return this.value(key, 'list of texts', value =>
      Array.isArray(value) && value.every(item => typeof item === 'string') ? value.map(drawable) : undefined,
    )
  }

  numbers(key: string): number[] | Absent {
    return this.value(key, 'list of numbers', value =>
      Array.isArray(value) && value.every(item => asNumber(item) !== undefined) ? value : undefined,
    )
  }

  /** For forms of a feature's own: `parse` gives undefined for what it cannot read. */
  value<T>(key: string, expected: string, parse: (value: unknown) => T | undefined): T | Absent {
    const value = Object.hasOwn(this.raw, key) ? this.raw[key] : undefined
    if (this.mayLack && (value === undefined || value === null)) return undefined as Absent
    const read = parse(value)
    if (read === undefined) throw new FormatError(`${this.pathOf(key)}: expected ${expected}`)
    return read
  }

  private pathOf(key: string): string {
    return this.path ? `${this.path}.${key}` : key
  }
}

/** As `Json.list` does. */
export const readList = <T>(value: unknown, read: Reader<T>, path?: string): T[] =>
  readWholeList(value, ifKnown(read), path).flat()

/** Gives an empty list for an item that this version of the app does not know. */
const ifKnown =
  <T>(read: Reader<T>): Reader<T[]> =>
  json => {
    try {
      return [read(json)]
    } catch (error) {
      if (!(error instanceof UnknownApiValue)) throw error
      reporter.recordMessage(`list item left out: ${error.message}`)
      return []
    }
  }

/** As `Json.wholeList` does. */
export function readWholeList<T>(value: unknown, read: Reader<T>, path = ''): T[] {
  if (!Array.isArray(value)) throw new FormatError(path ? `${path}: expected list` : 'expected list')
  return value.map((item, index) => read(Json.of(item, `${path}[${index}]`)))
}

/** Unlike `JSON.parse`, whose error quotes the text, it keeps a damaged secret out of reports. */
export function parseJson(text: string): unknown {
  try {
    return JSON.parse(text)
  } catch {
    throw new FormatError('not JSON')
  }
}

/** Lacks the members that are undefined, as optional fields of records must. */
export function present<T extends object>(record: T): Present<T> {
  return Object.fromEntries(Object.entries(record).filter(([, value]) => value !== undefined)) as Present<T>
}

type Present<T> = { [K in keyof T as undefined extends T[K] ? never : K]: T[K] } & {
  [K in keyof T as undefined extends T[K] ? K : never]?: Exclude<T[K], undefined>
}

export function isJsonObject(value: unknown): value is JsonObject {
  return typeof value === 'object' && value !== null && !Array.isArray(value)
}

export function parseTime(value: unknown): Date | undefined {
  if (typeof value !== 'string' || !/^\d{4}-\d\d-\d\dT\d\d:\d\d/.test(value)) return undefined
  const time = new Date(value)
  return Number.isNaN(time.getTime()) ? undefined : time
}

/** What lies on the letter before it, or between such signs and is never seen. Thai and Lao have a vowel that does, too. */
const onLetter = String.raw`[\p{M}\p{Emoji_Modifier}\p{Default_Ignorable_Code_Point}\u0e33\u0eb3]`
const buried = new RegExp(`(${onLetter}{8})${onLetter}+`, 'gu')

/** No language needs more than eight of them on one letter, and thousands stop any phone that draws them. */
const drawable = (text: string) => keptToItself(text.length > 8 ? text.replace(buried, '$1') : text)

const asNumber = (value: unknown) => (Number.isFinite(value) ? (value as number) : undefined)
