import type { Json } from '@/core/json'
import { appForegroundProvider } from '@/core/lifecycle/app_foreground'
import { provider } from '@/platform/container/container'
import { tellWorker } from '@/platform/worker/worker_messages'
import { callControllerProvider } from './call_controller/call_controller'
import { callPushes } from './call_pushes'

/**
 * Takes what pushes tell of calls while the app is in front. They are only hints: a call rings, or stops, once the
 * service itself has said so. If the member leaves the app before it has rung there, the phone does: they may have just
 * refused the caller, who then has to wait, or have had no line.
 */
export const callPushesInFrontProvider = provider(
  'callPushesInFront',
  ref => {
    const calls = ref.watch(callControllerProvider.controller)
    let last: Json | undefined
    ref.listen(appForegroundProvider, isInFront => {
      if (isInFront || !last) return
      const isUnrung = last.text('kind') === callPushes.kind && !calls.hasRung(last.text('callId'))
      if (isUnrung) void tellWorker('push', { ...last.raw, leftAt: Date.now() })
      last = undefined
    })
    return {
      async hear(push: Json) {
        last = push
        await calls.catchUp()
      },
    }
  },
  { keepAlive: true },
)
