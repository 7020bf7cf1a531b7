/*
 * Sends one request for each thing that hosts and guests do about the stage, under the path of the
 * stream. It keeps no state: callers learn the outcome from the returned promise, and the host's
 * view is read anew through ofHost. Asks, invitations and seats each have their own path, where
 * DELETE takes back what is there.
 */
import { type ApiClient, lastWords } from '@/core/network/api_client'
import { path } from '@/core/network/api_path'
import { readUserSummary } from '@/features/people/domain/user_summary'
import { readHostStage } from '../domain/host_stage'

/** How members come on stage and leave it. */
export class StageRepository {
  constructor(private readonly api: ApiClient) {}

  ask(id: string) {
    return this.api.send('PUT', path`/live/${id}/guests/ask`)
  }

  /**
   * With closing set, the request goes out with the lastWords options; otherwise with none of its
   * own.
   */
  withdrawAsk(id: string, { closing = false } = {}) {
    return this.api.send('DELETE', path`/live/${id}/guests/ask`, closing ? lastWords : {})
  }

  answerInvitation(id: string, accept: boolean) {
    return this.api.send('POST', path`/live/${id}/guests/invite/answer`, { body: { accept } })
  }

  /** As long as it is heard, the seat is kept. */
  heartbeat(id: string) {
    // A missed beat is not repeated by the client; the next call has to make up for it.
    return this.api.send('POST', path`/live/${id}/guests/heartbeat`, { retry: false })
  }

  ofHost(id: string) {
    return this.api.getObject(path`/live/${id}/guests`, readHostStage)
  }

  async candidates(id: string, q?: string, signal?: AbortSignal) {
    // The signal is left out entirely when there is none, rather than passed as undefined.
    const options = { query: { q, limit: 50 }, ...(signal && { signal }) }
    const { items } = await this.api.getPage(
      path`/live/${id}/guests/candidates`,
      json => json.object('user', readUserSummary),
      options,
    )
    // Only this one page of at most 50 is asked for, so longer lists are narrowed by q.
    return items
  }

  invite(id: string, userId: string) {
    return this.api.send('PUT', path`/live/${id}/guests/invites/${userId}`)
  }

  cancelInvitation(id: string, userId: string) {
    return this.api.send('DELETE', path`/live/${id}/guests/invites/${userId}`)
  }

  acceptAsk(id: string, userId: string) {
    return this.api.send('POST', path`/live/${id}/guests/asks/${userId}/accept`)
  }

  declineAsk(id: string, userId: string) {
    return this.api.send('DELETE', path`/live/${id}/guests/asks/${userId}`)
  }

  /**
   * Sends the wanted state, not a switch, so sending it twice means the same.
   */
  setClosed(id: string, closed: boolean) {
    return this.api.send('PUT', path`/live/${id}/guests/closed`, { body: { closed } })
  }

  setMuted(id: string, userId: string, muted: boolean) {
    return this.api.send('PUT', path`/live/${id}/guests/${userId}/microphone`, { body: { muted } })
  }

  /** The host takes somebody off, or guests leave it themselves. */
  remove(id: string, userId: string, { closing = false } = {}) {
    return this.api.send('DELETE', path`/live/${id}/guests/${userId}`, closing ? lastWords : {})
  }
}
