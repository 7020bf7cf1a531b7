import type { Upkept } from '@/core/upkeep'
import type { Ref } from '@/platform/container/container'
import { after } from '@/platform/time/timers'

/**
 * Doubts it after each interval, in milliseconds: it is read again as soon as somebody looks at it. Until the returned
 * function is called.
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
