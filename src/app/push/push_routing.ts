import { sessionUserIdProvider } from '@/core/auth/session'
import { reporter } from '@/core/errors/reporter'
import { UserFacingError } from '@/core/errors/user_facing_error'
import { appForegroundProvider } from '@/core/lifecycle/app_foreground'
import { pendingOpeningProvider } from '@/core/navigation/pending_opening'
import { SystemNotifications } from '@/core/push/system_notifications'
import { catchUpProvider } from '@/core/realtime/catch_up'
import { realtimeEvents } from '@/core/realtime/realtime_events'
import { chatReadEventsProvider } from '@/features/chat/data/chat_events'
import { chatRepositoryProvider } from '@/features/chat/data/chat_repository'
import { clearRead } from '@/features/chat/presentation/chat_pushes'
import { foregroundNotificationsProvider } from '@/features/notifications/presentation/foreground_notifications'
import { pushRegistrationProvider } from '@/features/push/presentation/push_registration'
import { provider } from '@/platform/container/container'
import { shadeProvider } from '@/platform/shade'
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

/** A duty: what has been read, or has run out, leaves the phone's notifications. */
export const readNotificationsProvider = provider('readNotifications', ref => {
  const userId = ref.watch(sessionUserIdProvider)
  const notifications = new SystemNotifications(ref.read(shadeProvider))
  const quietly = (work: Promise<void>) =>
    void work.catch(error => {
      if (!(error instanceof UserFacingError)) reporter.reportError(error, 'notifications not cleared')
    })
  ref.onDispose(
    ref.watch(chatReadEventsProvider).listen(read => {
      if (read.userId === userId) quietly(clearRead(notifications, read))
    }),
  )
  /** iPhones are not told what was read elsewhere: each push would have to show something. */
  const clearWhatWasRead = async () => {
    const shown = await notifications.shown('message')
    if (userId === undefined || shown.length === 0) return
    const unread = await ref.read(chatRepositoryProvider).unread()
    for (const { about, close } of shown)
      if (unread.some(each => each.conversationId === about && each.unreadCount === 0)) close()
  }
  ref.listen(catchUpProvider, () => {
    quietly(notifications.tidy())
    quietly(clearWhatWasRead())
  })
})
