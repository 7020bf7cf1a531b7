import { accountValue } from '@/core/values/account_value'
import type { Ref } from '@/platform/container/container'
import { liveWatchingProvider } from '../data/live_watching'

/**
 * Loads what all see in a stream whose audience the member is in, and keeps it true. After a lost line, or another
 * stream, they must be there again first: what happens between the two would be neither in the answer nor heard.
 */
export function streamValue<V extends Parameters<typeof accountValue>[1]>(
  ref: Ref,
  streamId: string,
  value: V,
): V {
  const { joined } = ref.watch(liveWatchingProvider)
  ref.onDispose(joined.listen(joinedId => joinedId === streamId && value.upkeep.mayHaveChanged()))
  return accountValue(ref, value)
}
