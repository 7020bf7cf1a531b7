import { type ApiClient, lastWords } from '@/core/network/api_client'
import { apiName } from '@/core/network/api_enum'
import { ApiException } from '@/core/network/api_exception'
import { path } from '@/core/network/api_path'
import { apiClientProvider } from '@/core/providers'
import { provider } from '@/platform/container/container'
import { type LiveVisibility, liveStatuses, readLiveStream } from '../domain/live_stream'
import { readLiveChatMessage, readLiveStreamDetails } from '../domain/stream_details'
import {
  type LivePromotion,
  type PromotionSurface,
  readLivePromotion,
} from '../finding/domain/live_promotion'
import { readGiftRanking, readLiveGifts } from '../gifts/domain/gift_delivery'
import { readLiveJoin, readLivePublishingHealth, readLiveSession } from '../hosting/domain/live_session'
import { readLiveSummary, readLiveVisitor } from '../hosting/domain/stream_summary'

/** Says that this app confirms its media connection, and keeps it alive by heartbeats. */
const protocol = 'presence-v1'

/** What the service is told of an attempt to join a stream. */
interface Joining {
  /** A return after a loss, not a new visit: another device of the member keeps the stream. */
  readonly back?: boolean
  /** False: the caller has a schedule of its own. */
  readonly retry?: boolean
  /** The host's connection that this one replaces. */
  readonly connectionId?: string | undefined
  readonly hevc?: boolean
}

export class LiveRepository {
  constructor(private readonly api: ApiClient) {}

  discover = () => this.api.getList(path`/live/discover`, readLiveStream)

  details(id: string) {
    return this.api.getObject(path`/live/${id}`, readLiveStreamDetails)
  }

  /** The newest first. `after`: the last line that doesn't matter. Empty for all of them. */
  chat(id: string, after: string) {
    return this.api.getPage(path`/live/${id}/chat`, readLiveChatMessage, {
      query: { after: after || undefined },
    })
  }

  join(id: string, { back, retry = true, connectionId, hevc }: Joining = {}) {
    const query = { protocol, connectionId, back: back || undefined, hevc: hevc || undefined }
    return this.api.send('POST', path`/live/${id}/join`, { query, retry, read: readLiveJoin })
  }

  start(title: string, visibility: LiveVisibility) {
    const body = { title: title.trim(), protocol, visibility: apiName(visibility) }
    return this.api.send('POST', path`/live`, { body, read: readLiveSession })
  }

  /** Settles once the stream is on air. */
  async ready(id: string, connectionId: string) {
    const status = await this.api.send('POST', path`/live/${id}/ready`, {
      body: { connectionId },
      retry: false,
      read: json => json.enum('status', liveStatuses),
    })
    if (status === 'created') throw new ApiException({ statusCode: 409, code: 'live_media_not_ready' })
    if (status === 'ended') throw new ApiException({ statusCode: 409, code: 'stream_ended' })
  }

  heartbeat(id: string, connectionId: string | undefined) {
    const body = { connectionId: connectionId ?? null }
    return this.api.send('POST', path`/live/${id}/heartbeat`, {
      body,
      retry: false,
      read: readLivePublishingHealth,
    })
  }

  /** `closing`: the host leaves it, and nobody else ends it for them. */
  end(id: string, connectionId: string | undefined, { closing = false } = {}) {
    const body = { connectionId: connectionId ?? null }
    return this.api.send('POST', path`/live/${id}/end`, { body, query: { closing: closing || undefined } })
  }

  /** Gives up a connection that never took over; the stream goes on where it is. */
  abandon(id: string, connectionId: string) {
    return this.api.send('POST', path`/live/${id}/abandon`, { body: { connectionId } })
  }

  /** How long the member has watched on this visit, which has an id of its own. A smaller number changes nothing. */
  reportVisit(id: string, visitId: string, playedMs: number, isLast: boolean) {
    const how = isLast ? lastWords : { retry: false }
    return this.api.send('PUT', path`/live/${id}/visits/${visitId}`, { body: { playedMs }, ...how })
  }

  /** `expectedRevision`: of the picture that it takes the place of. */
  setPreview(id: string, preview: { mediaId: string; expectedRevision: number; connectionId: string }) {
    return this.api.send('PUT', path`/live/${id}/preview`, { body: preview })
  }

  /** The private streams on air that the member may watch. */
  invitations = () =>
    this.api.getList(path`/live/invitations`, readLiveStream, { keepAs: 'live-invitations' })

  inviteToWatch(id: string, userId: string) {
    return this.api.send('PUT', path`/live/${id}/audience-invitations`, { body: { userId } })
  }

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

  summary = (id: string) => this.api.getObject(path`/live/${id}/summary`, readLiveSummary(id))

  /** `guests`: those who were on stage, not those who watched. */
  summaryVisitors = (id: string, before: string | undefined, guests: boolean) =>
    this.api.getPage(
      guests ? path`/live/${id}/summary/guests` : path`/live/${id}/summary/viewers`,
      readLiveVisitor,
      { query: { before } },
    )

  gifts = (id: string) => this.api.getObject(path`/live/${id}/gifts`, readLiveGifts)

  giftRanking(id: string, { cursor, limit = 20 }: { cursor?: string | undefined; limit?: number }) {
    return this.api.getObject(path`/live/${id}/gifts/ranking`, readGiftRanking, { query: { limit, cursor } })
  }

  setMicrophone(id: string, on: boolean, connectionId: string | undefined) {
    const body = { on, connectionId: connectionId ?? null }
    return this.api.send('PUT', path`/live/${id}/microphone`, { body })
  }
}

export const liveRepositoryProvider = provider(
  'liveRepository',
  ref => new LiveRepository(ref.watch(apiClientProvider)),
)
