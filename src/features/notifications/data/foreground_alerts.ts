import type { Json } from '@/core/json'
import { newsEvents } from '@/core/push/news_line'

/** These events bring the same as a push, over the connection that is open anyway. */
const readPush = (json: Json) => json.raw

export const foregroundAlertsProvider = newsEvents('foregroundAlerts', {
  'notification:alert': readPush,
  'notification:live-alert': readPush,
  'notification:subscription-alert': readPush,
})
