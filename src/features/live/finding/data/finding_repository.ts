import type { ApiClient } from '@/core/network/api_client'
import { path } from '@/core/network/api_path'
import { apiClientProvider } from '@/core/providers'
import { provider } from '@/platform/container/container'
import { readLiveStream } from '../../domain/live_stream'
import { type LivePromotion, type PromotionSurface, readLivePromotion } from '../domain/live_promotion'

/** By which ways members come upon streams. */
export class FindingRepository {
  constructor(private readonly api: ApiClient) {}

  onAir = () => this.api.getList(path`/live`, readLiveStream)

  discover = () => this.api.getList(path`/live/discover`, readLiveStream)

  /** What somebody has on air now. */
  onAirOf(hostId: string) {
    return this.api.getObject(path`/live/hosts/${hostId}`, json =>
      json.optional.object('stream', readLiveStream),
    )
  }

  /** The private streams on air that the member may watch. */
  invitations = () =>
    this.api.getList(path`/live/invitations`, readLiveStream, { keepAs: 'live-invitations' })

  promotions = (surface: PromotionSurface) =>
    this.api.getList(
      path`/live/promotions/${surface}`,
      readLivePromotion,
      surface === 'inbox' ? { keepAs: 'live-promotions' } : {},
    )

  /**
   * An empty list if there was nothing at the last look, for who would else wait for the service. Streams that were on
   * air then may be over.
   */
  async keptIfNone(keptAs: 'live-invitations' | 'live-promotions') {
    const count = await this.api.keptAnswer(keptAs, json => json.list('items', each => each).length)
    return count === 0 ? [] : undefined
  }

  /** Tells that the member sees a promotion there. False: it is not for them. */
  recordImpression(surface: PromotionSurface, { level, stream }: LivePromotion) {
    return this.api.send('POST', path`/live/${stream.id}/promotions/impression`, {
      body: { surface, level },
      read: json => json.boolean('shown'),
    })
  }
}

export const findingRepositoryProvider = provider(
  'liveFindingRepository',
  ref => new FindingRepository(ref.watch(apiClientProvider)),
)
