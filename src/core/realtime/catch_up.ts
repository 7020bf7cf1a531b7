import { Controller, controllerProvider } from '@/platform/container/container'
import { lifecycleProvider } from '@/platform/lifecycle'
import { after } from '@/platform/timers'
import { sessionUserIdProvider } from '../auth/session'
import { appForegroundProvider } from '../lifecycle/app_foreground'
import { realtimeClientProvider } from './realtime_client'

const settle = 1_000
/** When the app starts, the first questions leave together with the call for a connection: they miss nothing. */
const together = 5_000

class CatchUp extends Controller<number> {
  /** The moment of the last reason, by the steady clock. */
  missedBefore = 0
  #cancel = () => {}

  constructor() {
    super(0)
  }

  /** Several reasons in a row are one. */
  tickSoon(missedBefore = performance.now()) {
    this.missedBefore = Math.max(this.missedBefore, missedBefore)
    this.#cancel()
    this.#cancel = after(settle, () => {
      this.state++
    })
  }

  override dispose() {
    this.#cancel()
  }
}

/**
 * Counts the times after which events may have been missed: each new connection and each return to the app.
 * Lists and values of the service follow it by themselves (`keepTrue`).
 */
export const catchUpProvider = controllerProvider('catchUp', ref => {
  const catchUp = new CatchUp()
  const client = ref.watch(realtimeClientProvider)
  let isFirst = !client.isConnected
  ref.onDispose(
    client.connected.listen(() => {
      catchUp.tickSoon(performance.now() - (isFirst ? together : 0))
      isFirst = false
    }),
  )
  ref.listen(appForegroundProvider, isInFront => isInFront && catchUp.tickSoon())
  // Without an account there is no connection that would tell.
  if (ref.watch(sessionUserIdProvider) === undefined) {
    const lifecycle = ref.watch(lifecycleProvider)
    ref.onDispose(lifecycle.listen(() => lifecycle.online && catchUp.tickSoon()))
  }
  return catchUp
})
