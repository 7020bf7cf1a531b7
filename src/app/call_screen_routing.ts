import { callControllerProvider } from '@/features/calls/presentation/call_controller/call_controller'
import { callPagesOf, showCallScreen } from '@/features/calls/presentation/call_pages'
import { isCallMinimisedProvider } from '@/features/calls/presentation/minimised_call'
import { provider } from '@/platform/container/container'
import { routerProvider } from './router/router'

/**
 * A duty: the call screen opens with a call, above whatever is open, and closes with it. While the call lies in the
 * small window, there is no such screen.
 */
export const callScreenRoutingProvider = provider('callScreenRouting', ref => {
  const nav = ref.watch(routerProvider)
  if (!nav) return
  // The app may have been opened for a call that it does not know yet.
  let hasLooked = false
  const follow = () => {
    if (!ref.isCurrent) return
    const { phase } = ref.read(callControllerProvider)
    const isWanted = phase !== 'idle' && !ref.read(isCallMinimisedProvider)
    const pages = callPagesOf(nav)
    // A new call must not ring below pages that were opened over the screen of the last one.
    const isThere = phase === 'incoming' ? pages.at(-1) === nav.top : pages.length > 0
    if (isWanted ? !isThere : hasLooked) for (const page of pages) nav.close(page)
    if (isWanted) showCallScreen(nav, phase)
  }
  ref.listen(callControllerProvider, follow)
  ref.listen(isCallMinimisedProvider, follow)
  // Once a call is over, the member may leave its screen; before that, it comes back.
  const moved = () => ref.read(callControllerProvider).phase !== 'finished' && follow()
  // A moment later, since the navigator is in the middle of a move when it tells.
  ref.onDispose(nav.listen(() => queueMicrotask(moved)))
  void ref.read(callControllerProvider.controller).looked.then(() => {
    hasLooked = true
    follow()
  })
  follow()
})
