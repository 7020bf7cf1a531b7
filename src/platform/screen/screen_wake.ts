import { provider } from '../container/container'
import { lifecycleProvider } from '../page/lifecycle'

/** While somebody watches this, and the app is in front, the screen does not go dark. */
export const screenWakeProvider = provider('screenWake', ref => {
  const lifecycle = ref.watch(lifecycleProvider)
  let lock: Promise<WakeLockSentinel | undefined> = Promise.resolve(undefined)

  // The browser takes the lock back whenever the app leaves the front.
  const hold = async (held: WakeLockSentinel | undefined) => {
    if (lifecycle.state !== 'resumed' || held?.released === false) return held
    // Refused when the battery runs low: the screen goes dark as usual.
    return navigator.wakeLock?.request('screen').catch(() => undefined)
  }
  const follow = () => {
    lock = lock.then(hold)
  }
  follow()
  ref.onDispose(lifecycle.listen(follow))
  ref.onDispose(() => void lock.then(held => held?.release()))
})
