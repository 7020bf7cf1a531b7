import type { Json } from '@/core/json'
import { newsEvents } from '@/core/push/news_line'

/** The same as a push brings, over the line that is open anyway. */
const readPush = (json: Json) => json.raw

export const foregroundAlertsProvider = newsEvents('foregroundAlerts', {
  'notification:alert': readPush,
  'notification:live-alert': readPush,
  'notification:subscription-alert': readPush,
})
