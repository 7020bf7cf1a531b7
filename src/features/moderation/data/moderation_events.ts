import { newsEvents } from '@/core/push/news_line'
import { realtimeEvents } from '@/core/realtime/realtime_events'
import { readSanction } from '../domain/sanction'

/** Imposed on the signed-in member just now. */
export const sanctionNewsProvider = newsEvents('sanctionNews', {
  'moderation:sanction': json => json.object('sanction', readSanction),
})

/** The same, for who need not announce it: the member may do less from now on. */
export const lessAllowedProvider = realtimeEvents('lessAllowed', { 'moderation:sanction': () => undefined })

/** Something has changed in the moderators' queue. */
export const caseNewsProvider = realtimeEvents('caseNews', { 'moderation:case': () => undefined })
