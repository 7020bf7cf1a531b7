/*
 * Passes on what `readCountedReactions` makes of each `live:reactions` message.
 */
import { realtimeEvents } from '@/core/realtime/realtime_events'
import { readCountedReactions } from '../domain/live_reactions'

export const liveReactionEventsProvider = realtimeEvents('liveReactionEvents', {
  'live:reactions': readCountedReactions,
})
