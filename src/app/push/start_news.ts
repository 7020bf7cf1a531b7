import { Backoff } from '@/core/backoff'
import { reporter } from '@/core/errors/reporter'
import { appForegroundProvider } from '@/core/lifecycle/app_foreground'
import { pendingOpeningProvider } from '@/core/navigation/pending_opening'
import { newsLineProvider } from '@/core/push/news_line'
import type { Scope } from '@/platform/container/container'
import { lifecycleProvider } from '@/platform/lifecycle'
import { quietMoment, wait } from '@/platform/timers'
import { activeWindowProvider } from '@/platform/windows'
import { hearWorker } from '@/platform/worker_messages'

/**
 * Owns all that tells the member of news, from the first moment on. What that weighs comes after the first screen, and
 * is asked for until it is there. The service's events and the worker's pushes wait for it.
 */
export function startNews(scope: Scope) {
  scope.subscribe(newsLineProvider, () => {})
  const announcers = loadAnnouncers(scope).then(({ startAnnouncers }) => startAnnouncers(scope))

  const isActive = () => scope.read(activeWindowProvider) === 'active'
  const look = () => {
    if (isActive()) void scope.read(pendingOpeningProvider).look()
    return isActive()
  }
  hearWorker({ push: async push => isActive() && (await announcers)(push), opening: look })
  // The worker may have asked before the app ran here, or while the phone held the page.
  scope.listen(activeWindowProvider, look)
  scope.listen(appForegroundProvider, isInFront => isInFront && look())
}

async function loadAnnouncers(scope: Scope) {
  const backoff = new Backoff([5_000, 15_000, 60_000, 300_000])
  const stopListening = scope.read(lifecycleProvider).listen(() => backoff.hurry())
  // Whoever is here reads the first screen before any news.
  await wait(2_000)
  await quietMoment()
  for (;;)
    try {
      const file = await import('./start_announcers')
      stopListening()
      return file
    } catch (error) {
      reporter.recordMessage(`no banners and no pushes yet: ${error}`)
      await backoff.pause()
    }
}
