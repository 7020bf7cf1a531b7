import { Controller, controllerProvider } from '@/platform/container/container'
import { after } from '@/platform/timers'
import { sessionGenerationProvider } from '../auth/session'
import { appForegroundProvider } from '../lifecycle/app_foreground'
import { realtimeClientProvider } from './realtime_client'

const settle = 1_000

class CatchUp extends Controller<number> {
  #cancel = () => {}

  constructor() {
    super(0)
  }

  /** Several reasons in a row are one. */
  tickSoon() {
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
 * Whoever lives on events listens to it and asks the service again.
 */
export const catchUpProvider = controllerProvider('catchUp', ref => {
  ref.watch(sessionGenerationProvider)
  const catchUp = new CatchUp()
  ref.onDispose(ref.watch(realtimeClientProvider).connected.listen(() => catchUp.tickSoon()))
  ref.listen(appForegroundProvider, isInFront => isInFront && catchUp.tickSoon())
  return catchUp
})
