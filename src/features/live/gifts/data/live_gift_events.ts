/*
 * Delivers `live:gifts` events as gift states, read by `readLiveGifts`.
 */
import { realtimeEvents } from '@/core/realtime/realtime_events'
import { readLiveGifts } from '../domain/gift_delivery'

export const liveGiftEventsProvider = realtimeEvents('liveGiftEvents', { 'live:gifts': readLiveGifts })
