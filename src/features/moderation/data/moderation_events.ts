import { newsEvents } from '@/core/push/news_line'
import { realtimeEvents } from '@/core/realtime/realtime_events'
import { readSanction } from '../domain/sanction'

/** Imposed on the signed-in member just now. */
export const sanctionNewsProvider = newsEvents('sanctionNews', {
  'moderation:sanction': json => json.object('sanction', readSanction),
})

/** Something has changed in the moderators' queue. */
export const caseNewsProvider = realtimeEvents('caseNews', { 'moderation:case': () => undefined })
