import type { Json } from '@/core/json'

/** For fields that must be there, if only as null: a service that leaves one out is at fault. */
export function mayBeNull(json: Json, ...keys: string[]): Json<undefined> {
  for (const key of keys) json.value(key, 'a value or null', value => value !== undefined || undefined)
  return json.optional
}
