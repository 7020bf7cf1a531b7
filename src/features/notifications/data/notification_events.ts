import { realtimeEvents } from '@/core/realtime/realtime_events'
import { readNotification } from '../domain/notification'

/** How many entries are unread after a change of the inbox, whatever it was. */
export const notificationEventsProvider = realtimeEvents('notificationEvents', {
  'notification:inbox_v3_received': json => {
    // Fails for an entry that this version can't read, and so the event counts for nothing.
    json.object('notification', readNotification)
    return json.integer('unread')
  },
  'notification:inbox_v3_changed': json => json.integer('unread'),
})
