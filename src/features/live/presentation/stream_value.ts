import { accountValue } from '@/core/account_value'
import { realtimeClientProvider } from '@/core/realtime/realtime_client'
import type { Ref } from '@/platform/container/container'
import { liveWatchingProvider } from '../data/live_watching'

/**
 * Loads what all see in a stream whose audience the member is in, and keeps it true. After a lost line they must be
 * there again first: what happens between the two would be neither in the answer nor heard.
 */
export function streamValue<V extends Parameters<typeof accountValue>[1]>(
  ref: Ref,
  streamId: string,
  value: V,
): V {
  const watching = ref.watch(liveWatchingProvider)
  const lookAgain = () => value.upkeep.mayHaveChanged()
  ref.onDispose(
    ref
      .watch(realtimeClientProvider)
      .connected.listen(() => void watching.watchAgain(streamId).then(lookAgain)),
  )
  return accountValue(ref, value)
}
