import { Events } from '@/core/events'
import { newsEvents } from '@/core/push/news_line'
import { realtimeEvents } from '@/core/realtime/realtime_events'
import { provider } from '@/platform/container/container'
import { readSanction } from '../domain/sanction'

/** Tells of a sanction that was imposed on the signed-in member just now. */
export const sanctionNewsProvider = newsEvents('sanctionNews', {
  'moderation:sanction': json => json.object('sanction', readSanction),
})

const allowancesProvider = realtimeEvents('allowances', {
  'moderation:sanction': () => true,
  // When a sanction is lifted, only the inbox tells.
  'notification:inbox_v3_received': json => {
    const kind = json.object('notification').optional.object('notice', each => each.optional.text('kind'))
    return kind === 'SANCTION_REVOKED'
  },
})

/** Told when the member may do less or more than before, for those who don't announce the sanction itself. */
export const allowanceNewsProvider = provider('allowanceNews', ref => {
  const news = new Events<void>()
  ref.onDispose(ref.watch(allowancesProvider).listen(changes => changes && news.tell()))
  return news
})

/** Something has changed in the moderators' queue. */
export const caseNewsProvider = realtimeEvents('caseNews', { 'moderation:case': () => undefined })
