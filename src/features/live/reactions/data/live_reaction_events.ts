/*
 * Ties the realtime event to the reader that checks and decodes it.
 */
import { realtimeEvents } from '@/core/realtime/realtime_events'
import { readCountedReactions } from '../domain/reaction'

export const liveReactionEventsProvider = realtimeEvents('liveReactionEvents', {
  'live:reactions': readCountedReactions,
})
