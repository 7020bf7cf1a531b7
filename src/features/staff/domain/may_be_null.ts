import type { Json } from '@/core/json'

/** Only a null says that there is none: a service that forgets to tell is at fault. */
export function mayBeNull(json: Json, ...keys: string[]): Json<undefined> {
  for (const key of keys) json.value(key, 'a value or null', value => value !== undefined || undefined)
  return json.optional
}
