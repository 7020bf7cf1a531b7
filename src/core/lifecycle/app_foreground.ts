import { provider } from '@/platform/container/container'
import { lifecycleProvider } from '@/platform/lifecycle'

/** Whether the app is in front of the member. */
export const appForegroundProvider = provider('appForeground', ref => {
  const lifecycle = ref.watch(lifecycleProvider)
  ref.onDispose(lifecycle.listen(() => ref.invalidateSelf()))
  return lifecycle.state === 'resumed'
})
