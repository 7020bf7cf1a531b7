import { realtimeEvents } from '@/core/realtime/realtime_events'

/** The member's time with Tavo+ has changed, by a purchase, a gift or its end. */
export const subscriptionEventsProvider = realtimeEvents('subscriptionEvents', {
  'subscription:changed': json => json.time('expiresAt'),
})
