import type { Loaded } from '@/platform/container/container'
import type { Paged } from '../network/page'

/** Puts what the member has just written first, also where the other rows could not be loaded. */
export function withWaiting<T>(
  { value, ...rest }: Loaded<Paged<T>>,
  waiting: readonly T[],
): Loaded<Paged<T>> {
  if (value) return { ...rest, value: { ...value, items: [...waiting, ...value.items] } }
  if (rest.error === undefined || waiting.length === 0) return rest
  return { ...rest, value: { items: waiting, loadMoreError: rest.error } }
}
