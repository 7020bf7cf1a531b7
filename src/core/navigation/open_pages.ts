import { provider } from '@/platform/container/container'
import type { Navigator } from '@/platform/navigation/navigator'

/** For what no page asks: the pages over which it is shown, if any are open. */
export const openPagesProvider = provider<() => Navigator | undefined>('openPages', () => {
  throw new Error('openPagesProvider must be overridden')
})
