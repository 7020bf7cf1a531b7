import { appForegroundProvider } from '@/core/lifecycle/app_foreground'
import { pendingOpeningProvider } from '@/core/navigation/pending_opening'
import { realtimeEvents } from '@/core/realtime/realtime_events'
import { foregroundNotificationsProvider } from '@/features/notifications/presentation/foreground_notifications'
import { pushRegistrationProvider } from '@/features/notifications/presentation/push_registration'
import { provider } from '@/platform/container/container'
import { activeWindowProvider } from '@/platform/windows'
import { hearWorker, tellWorker } from '@/platform/worker_messages'

/** Where no push server can be reached, its pushes come over the socket. */
const localPushesProvider = realtimeEvents('localPushes', {
  'push:local': json => ({ token: json.text('token'), push: json.object('data').raw }),
})

/** A duty: what the service worker hears while the app is in front comes here, and so does what a tap opens. */
export const pushRoutingProvider = provider('pushRouting', ref => {
  const isActive = () => ref.read(activeWindowProvider) === 'active'
  const openings = ref.read(pendingOpeningProvider)
  ref.onDispose(
    hearWorker({
      push: push => isActive() && ref.read(foregroundNotificationsProvider.controller).offer(push),
      opening: () => {
        if (isActive()) void openings.look()
        return isActive()
      },
    }),
  )
  // The worker may have asked before anybody listened here, or while the phone held the page.
  const look = () => void (isActive() && openings.look())
  look()
  ref.listen(appForegroundProvider, isInFront => isInFront && look())

  ref.onDispose(
    ref.watch(localPushesProvider).listen(({ token, push }) => {
      if (token === ref.read(pushRegistrationProvider.controller).token) void tellWorker('push', push)
    }),
  )
})
