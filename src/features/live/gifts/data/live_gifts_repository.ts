/*
 * Asks the API for the gifts of a stream and for the ranking of those who gave, and offers the
 * gifts as realtime events too. Answers and events go through the same reader, so `newerGifts` can
 * compare them.
 */
import type { ApiClient } from '@/core/network/api_client'
import { path } from '@/core/network/api_path'
import { apiClientProvider } from '@/core/providers'
import { realtimeEvents } from '@/core/realtime/realtime_events'
import { provider } from '@/platform/container/container'
import { readGiftRanking, readLiveGifts } from '../domain/gift_delivery'

/** What is given in streams, and by whom. */
export class LiveGiftsRepository {
  constructor(private readonly api: ApiClient) {}

  gifts = (id: string) => this.api.getObject(path`/live/${id}/gifts`, readLiveGifts)

  /**
   * Without a cursor the ranking starts at its top; `nextCursor` of one page asks for the next.
   */
  ranking(id: string, { cursor, limit = 20 }: { cursor?: string | undefined; limit?: number }) {
    return this.api.getObject(path`/live/${id}/gifts/ranking`, readGiftRanking, { query: { limit, cursor } })
  }
}

export const liveGiftsRepositoryProvider = provider(
  'liveGiftsRepository',
  ref => new LiveGiftsRepository(ref.watch(apiClientProvider)),
)

export const liveGiftEventsProvider = realtimeEvents('liveGiftEvents', { 'live:gifts': readLiveGifts })
