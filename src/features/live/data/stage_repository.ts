import { type ApiClient, lastWords } from '@/core/network/api_client'
import { path } from '@/core/network/api_path'

/** How members come on stage and leave it. */
export class StageRepository {
  constructor(private readonly api: ApiClient) {}

  ask(id: string) {
    return this.api.send('PUT', path`/live/${id}/guests/ask`)
  }

  withdrawAsk(id: string, { closing = false } = {}) {
    return this.api.send('DELETE', path`/live/${id}/guests/ask`, closing ? lastWords : {})
  }

  answerInvitation(id: string, accept: boolean) {
    return this.api.send('POST', path`/live/${id}/guests/invite/answer`, { body: { accept } })
  }

  /** As long as it is heard, the seat is kept. */
  heartbeat(id: string) {
    return this.api.send('POST', path`/live/${id}/guests/heartbeat`, { retry: false })
  }

  /** The host takes somebody off, or guests leave it themselves. */
  remove(id: string, userId: string, { closing = false } = {}) {
    return this.api.send('DELETE', path`/live/${id}/guests/${userId}`, closing ? lastWords : {})
  }
}
