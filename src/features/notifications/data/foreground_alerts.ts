import type { Json } from '@/core/json'
import { realtimeEvents } from '@/core/realtime/realtime_events'

/** The same as a push brings, over the line that is open anyway. */
const readPush = (json: Json) => json.raw

export const foregroundAlertsProvider = realtimeEvents('foregroundAlerts', {
  'notification:alert': readPush,
  'notification:live-alert': readPush,
  'notification:subscription-alert': readPush,
})
