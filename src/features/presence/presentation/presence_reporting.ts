import { realtimeClientProvider } from '@/core/realtime/realtime_client'
import { provider } from '@/platform/container/container'
import { lifecycleProvider } from '@/platform/page/lifecycle'
import { after } from '@/platform/time/timers'
import { presenceRepositoryProvider } from '../data/presence_repository'

/** In milliseconds. Whoever is back by then counts as not having been away. */
const patience = 5_000

/** Tells the service whether the member is there. The whole app watches it. */
export const presenceReportingProvider = provider('presenceReporting', ref => {
  const service = ref.watch(presenceRepositoryProvider)
  const lifecycle = ref.watch(lifecycleProvider)
  let isActive = lifecycle.state === 'resumed'
  let cancel: (() => void) | undefined

  const become = (active: boolean) => {
    cancel?.()
    cancel = undefined
    if (active === isActive) return
    isActive = active
    service.reportActive(active)
  }
  const follow = () => {
    if (lifecycle.state === 'hidden') cancel ??= after(patience, () => become(false))
    // A page that is frozen or closed will not be there to say so later.
    else become(lifecycle.state === 'resumed')
  }
  ref.onDispose(lifecycle.listen(follow))
  ref.onDispose(() => cancel?.())
  ref.onDispose(ref.watch(realtimeClientProvider).connected.listen(() => service.reportActive(isActive)))
})
