/*
 * Reads each `live:gifts` message of the live line with `readLiveGifts`.
 */
import { realtimeEvents } from '@/core/realtime/realtime_events'
import { readLiveGifts } from '../domain/live_gifts'

export const liveGiftEventsProvider = realtimeEvents('liveGiftEvents', { 'live:gifts': readLiveGifts })
