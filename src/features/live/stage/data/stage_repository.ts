/*
 * Turns what happens around the stage of a live stream into requests to the service. The two reads
 * pass the answer through a parser, `readHostStage` or `readUserSummary`, and the changes hand
 * back what `send` returns. Apart from the API client nothing is kept here, so no method depends
 * on an earlier call.
 */
import type { ApiClient } from '@/core/network/api_client'
import { path } from '@/core/network/api_path'
import { apiClientProvider } from '@/core/providers'
import { readUserSummary } from '@/features/people/domain/user_summary'
import { provider } from '@/platform/container/container'
import { readHostStage } from '../domain/host_stage'

/** What hosts decide about their stage, and what keeps a guest there. */
export class StageRepository {
  constructor(private readonly api: ApiClient) {}

  /** The service keeps the guest's seat as long as it hears this. */
  heartbeat(id: string) {
    // A beat that fails is not repeated here; when the next one goes out is up to the caller.
    return this.api.send('POST', path`/live/${id}/guests/heartbeat`, { retry: false })
  }

  ofHost(id: string) {
    return this.api.getObject(path`/live/${id}/guests`, readHostStage)
  }

  async candidates(id: string, q?: string, signal?: AbortSignal) {
    // One page of at most 50 people is read and no further one, so a longer list is cut. `signal`
    // is added only when given, so the key is otherwise absent rather than undefined.
    const options = { query: { q, limit: 50 }, ...(signal && { signal }) }
    const { items } = await this.api.getPage(
      path`/live/${id}/guests/candidates`,
      json => json.object('user', readUserSummary),
      options,
    )
    return items
  }

  invite(id: string, userId: string, signal: AbortSignal) {
    return this.api.send('PUT', path`/live/${id}/guests/invites/${userId}`, { signal })
  }

  /**
   * The same path as `invite`; only the HTTP method tells them apart.
   */
  cancelInvitation(id: string, userId: string, signal: AbortSignal) {
    return this.api.send('DELETE', path`/live/${id}/guests/invites/${userId}`, { signal })
  }

  acceptAsk(id: string, userId: string, signal: AbortSignal) {
    return this.api.send('POST', path`/live/${id}/guests/asks/${userId}/accept`, { signal })
  }

  declineAsk(id: string, userId: string, signal: AbortSignal) {
    return this.api.send('DELETE', path`/live/${id}/guests/asks/${userId}`, { signal })
  }

  /**
   * Takes no signal, unlike the changes that concern one person, so a caller cannot abort it.
   */
  setClosed(id: string, closed: boolean) {
    return this.api.send('PUT', path`/live/${id}/guests/closed`, { body: { closed } })
  }

  setMuted(id: string, userId: string, muted: boolean, signal: AbortSignal) {
    return this.api.send('PUT', path`/live/${id}/guests/${userId}/microphone`, { body: { muted }, signal })
  }

  remove(id: string, userId: string, how: { signal: AbortSignal }) {
    return this.api.send('DELETE', path`/live/${id}/guests/${userId}`, how)
  }
}

export const stageRepositoryProvider = provider(
  'liveStageRepository',
  ref => new StageRepository(ref.watch(apiClientProvider)),
)
