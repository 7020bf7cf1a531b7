import { type Provider, provider } from '@/platform/container/container'
import type { Json, Reader } from '../json'
import { problemOf, readPart, serverConfigProvider } from './server_config'

/** One section of the server configuration, as one feature reads it. */
export interface ConfigPart<T> extends Provider<T> {
  readonly key: string
  readonly read: Reader<T>
  /** For a feature that can do without: on a first start there may be no section that can be read. */
  readonly ifReadable: Provider<T | undefined>
}

/**
 * One section of the server configuration as a provider, which changes only when that section does.
 *
 * After an update, a phone without a network has only the rules that an earlier build has kept. So each limit that is
 * added says what holds until the service has spoken: `json.optional.integer('newMax') ?? 20`.
 */
export function configPart<T>(key: string, read: Reader<T>): ConfigPart<T> {
  const part = provider(`app config "${key}"`, ref => {
    const config = ref.watch(serverConfigProvider, ({ value = {} }) => ({ [key]: value[key] }), isSameJson)
    return readPart(config, { key, read })
  })
  const ifReadable = provider(`app config "${key}", if readable`, ref => {
    const { value = {} } = ref.watch(serverConfigProvider)
    return problemOf(value, { key, read }) === undefined ? ref.watch(part) : undefined
  })
  return { ...part, key, read, ifReadable }
}

/** Whether two values say the same, in whatever order their members were written. */
function isSameJson(a: unknown, b: unknown): boolean {
  if (!isData(a) || !isData(b) || Array.isArray(a) !== Array.isArray(b)) return Object.is(a, b)
  const names = Object.keys(a)
  return names.length === Object.keys(b).length && names.every(name => isSameJson(a[name], b[name]))
}

const isData = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null

/** For the many limits that are plain whole numbers. */
export function integers<Key extends string>(json: Json, ...keys: Key[]): { readonly [K in Key]: number } {
  return Object.fromEntries(keys.map(key => [key, json.integer(key)])) as { [K in Key]: number }
}

/** For markers of what both sides must understand alike: any other text means that this app does not. */
export function requireText<const Text extends string>(json: Json, key: string, ...known: Text[]): Text {
  return json.value(key, known.join(' or '), value => known.find(text => text === value))
}
