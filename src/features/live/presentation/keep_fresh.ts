import type { Upkept } from '@/core/values/upkeep'
import type { Ref } from '@/platform/container/container'
import { after } from '@/platform/time/timers'

/**
 * Doubts a value after each interval, in milliseconds, until the returned function is called: it is read again as soon
 * as somebody looks at it.
 */
export function keepFresh(ref: Ref, { upkeep }: Upkept, interval: number) {
  const lookAgain = () => {
    upkeep.mayHaveChanged()
    cancel = after(interval, lookAgain)
  }
  let cancel = after(interval, lookAgain)
  const stop = () => cancel()
  ref.onDispose(stop)
  return stop
}
