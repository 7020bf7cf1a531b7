import { Controller, controllerProvider } from '@/platform/container/container'
import { lifecycleProvider } from '@/platform/page/lifecycle'
import { after } from '@/platform/time/timers'
import { sessionUserIdProvider } from '../auth/session'
import { appForegroundProvider } from '../lifecycle/app_foreground'
import { realtimeClientProvider } from './realtime_client'

const settle = 1_000

class CatchUp extends Controller<number> {
  /** The moment of the last reason, by the steady clock. */
  missedBefore = 0
  #cancel = () => {}

  constructor() {
    super(0)
  }

  /** Everything is caught up with a moment later: several reasons in a row are one. */
  tickSoon() {
    this.missedBefore = performance.now()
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
 * Counts the times after which events may have been missed: each connection, also the first, which comes later than the
 * first answers, and each return to the app.
 * Lists and values of the service follow it by themselves (`keepTrue`).
 */
export const catchUpProvider = controllerProvider('catchUp', ref => {
  const catchUp = new CatchUp()
  const client = ref.watch(realtimeClientProvider)
  ref.onDispose(client.connected.listen(() => catchUp.tickSoon()))
  ref.listen(appForegroundProvider, isInFront => isInFront && catchUp.tickSoon())
  // Without an account there is no connection that would tell.
  if (ref.watch(sessionUserIdProvider) === undefined) {
    const lifecycle = ref.watch(lifecycleProvider)
    ref.onDispose(lifecycle.listen(() => lifecycle.online && catchUp.tickSoon()))
  }
  return catchUp
})
