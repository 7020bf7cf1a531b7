import type { Provider, Ref } from '@/platform/container/container'
import { sessionUserIdProvider } from '../auth/session'
import type { Happening } from '../events'
import type { LoadedValue } from './loaded_value'
import { keepTrue, type Upkept } from './upkeep'

/**
 * Loads a value of the signed-in account, and keeps it true; `events` are further reasons to look again. Nothing is
 * asked while nobody is signed in.
 */
export function accountValue<V extends Upkept & Pick<LoadedValue<unknown>, 'refreshQuietly'>>(
  ref: Ref,
  value: V,
  ...events: Provider<Happening>[]
): V {
  if (ref.watch(sessionUserIdProvider) === undefined) return value
  keepTrue(ref, value, ...events)
  void value.refreshQuietly()
  return value
}
