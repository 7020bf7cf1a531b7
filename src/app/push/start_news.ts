import { sessionUserIdProvider } from '@/core/auth/session'
import { appForegroundProvider } from '@/core/lifecycle/app_foreground'
import { pendingOpeningProvider } from '@/core/navigation/pending_opening'
import { newsLineProvider } from '@/core/push/news_line'
import { deviceStoreProvider } from '@/core/storage/local_store'
import type { Scope } from '@/platform/container/container'
import { activeWindowProvider } from '@/platform/page/windows'
import { after } from '@/platform/time/timers'
import { hearWorker } from '@/platform/worker/worker_messages'
import { firstAccount } from '../first_account'
import { loadLater } from '../load_later'

/**
 * Owns all that tells the member of news, from the first moment on. Most of its code loads after the first screen, and
 * is asked for until it is there. The service's events and the worker's pushes wait for it.
 */
export function startNews(scope: Scope) {
  scope.subscribe(newsLineProvider, () => {})
  // Before that there is no news, and none of this need load.
  const announcers = firstAccount(scope)
    .then(() => loadLater(scope, () => import('./start_announcers')))
    .then(({ startAnnouncers }) => startAnnouncers(scope))

  const isSignedIn = () => scope.read(sessionUserIdProvider) !== undefined
  const isActive = () => scope.read(activeWindowProvider) === 'active'
  const look = () => {
    if (isActive()) void scope.read(pendingOpeningProvider).look()
    return isActive()
  }
  hearWorker({
    push: async push => isActive() && isSignedIn() && (await announcers)(push),
    opening: look,
  })
  // Earlier builds kept who has called where it outlasts the account, and nobody may sign in here again.
  after(10_000, () => void scope.read(deviceStoreProvider).remove('rung-calls'))
  // The worker may have asked to open something before the app ran in this window, or while the phone had it stopped.
  scope.listen(activeWindowProvider, look)
  scope.listen(appForegroundProvider, isInFront => isInFront && look())
}
