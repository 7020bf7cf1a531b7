import { accountValue } from '@/core/account_value'
import { LoadedValue } from '@/core/loaded_value'
import { path } from '@/core/network/api_path'
import { apiClientProvider } from '@/core/providers'
import { realtimeEvents } from '@/core/realtime/realtime_events'
import { controllerProvider } from '@/platform/container/container'

/** The count after a change of the inbox, whatever it was. */
const countsProvider = realtimeEvents('unreadNotificationCounts', {
  'notification:inbox_v3_received': json => json.integer('unread'),
  'notification:inbox_v3_changed': json => json.integer('unread'),
})

export const unreadNotificationsProvider = controllerProvider('unreadNotifications', ref => {
  const api = ref.watch(apiClientProvider)
  const unread = new LoadedValue(() =>
    api.getObject(path`/notifications/unread`, json => json.integer('count')),
  )
  ref.onDispose(ref.watch(countsProvider).listen(count => unread.update(() => count)))
  return accountValue(ref, unread)
})
