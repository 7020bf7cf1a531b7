import type { ApiClient } from '@/core/network/api_client'
import { apiName } from '@/core/network/api_enum'
import { ApiException } from '@/core/network/api_exception'
import { path } from '@/core/network/api_path'
import { apiClientProvider } from '@/core/providers'
import { provider } from '@/platform/container/container'
import { protocol } from '../../data/live_repository'
import { type LiveVisibility, liveStatuses } from '../../domain/live_stream'
import { readLivePublishingHealth, readLiveSession } from '../domain/live_session'
import { readLiveSummary, readLiveVisitor } from '../domain/stream_summary'

/** What hosts do with their own streams, and what they read of them afterwards. */
export class HostingRepository {
  constructor(private readonly api: ApiClient) {}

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

  setMicrophone(id: string, on: boolean, connectionId: string | undefined) {
    const body = { on, connectionId: connectionId ?? null }
    return this.api.send('PUT', path`/live/${id}/microphone`, { body })
  }

  /** `expectedRevision`: of the picture that it takes the place of. */
  setPreview(id: string, preview: { mediaId: string; expectedRevision: number; connectionId: string }) {
    return this.api.send('PUT', path`/live/${id}/preview`, { body: preview })
  }

  inviteToWatch(id: string, userId: string) {
    return this.api.send('PUT', path`/live/${id}/audience-invitations`, { body: { userId } })
  }

  summary = (id: string) => this.api.getObject(path`/live/${id}/summary`, readLiveSummary(id))

  /** `guests`: those who were on stage, not those who watched. */
  summaryVisitors = (id: string, before: string | undefined, guests: boolean) =>
    this.api.getPage(
      guests ? path`/live/${id}/summary/guests` : path`/live/${id}/summary/viewers`,
      readLiveVisitor,
      { query: { before } },
    )
}

export const hostingRepositoryProvider = provider(
  'liveHostingRepository',
  ref => new HostingRepository(ref.watch(apiClientProvider)),
)
