import type { Ref } from '@/platform/container/container'
import { LoadedValue } from './loaded_value'
import { keepTrue, Upkeep } from './upkeep'

class ReadOnce<T> extends LoadedValue<T> {
  override readonly upkeep = new Upkeep(() =>
    this.state.busy || 'value' in this.state ? undefined : () => this.refresh(),
  )
}

/**
 * For the answer to a search, and for what a form begins with: read until it is there, and then left as it is. In a form,
 * an old copy would be written over newer words, and a newer one would come under the member's hands.
 */
export function readOnce<T>(ref: Ref, read: () => Promise<T>): LoadedValue<T> {
  const value = new ReadOnce(read)
  keepTrue(ref, value)
  void value.refreshQuietly()
  return value
}
