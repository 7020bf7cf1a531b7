import { provider } from '@/platform/container/container'
import { lifecycleProvider } from '@/platform/page/lifecycle'

/** Whether the app is in front of the member. */
export const appForegroundProvider = provider('appForeground', ref => {
  const lifecycle = ref.watch(lifecycleProvider)
  ref.onDispose(lifecycle.listen(() => ref.invalidateSelf()))
  return lifecycle.state === 'resumed'
})
