import { present } from '@/core/json'
import { type ApiClient, lastWords } from '@/core/network/api_client'
import { path } from '@/core/network/api_path'
import { apiClientProvider } from '@/core/providers'
import { provider } from '@/platform/container/container'
import { readLiveJoin } from '../domain/live_join'
import { readLiveChatMessage, readLiveStreamDetails } from '../domain/stream_details'

/** Says that this app confirms its media connection, and keeps it alive by heartbeats. */
export const protocol = 'presence-v1'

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

/** `closing`: said by a page as it closes. `signal`: nobody wants it said again. */
interface Goodbye {
  readonly closing?: boolean
  readonly signal?: AbortSignal
}

const said = ({ closing, signal }: Goodbye) => (closing ? lastWords : present({ signal }))

/** What everybody asks who comes to a stream, in whatever role. */
export class LiveRepository {
  constructor(private readonly api: ApiClient) {}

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

  ask(id: string, signal: AbortSignal) {
    return this.api.send('PUT', path`/live/${id}/guests/ask`, { signal })
  }

  withdrawAsk(id: string, how: Goodbye) {
    return this.api.send('DELETE', path`/live/${id}/guests/ask`, said(how))
  }

  answerInvitation(id: string, accept: boolean, signal: AbortSignal) {
    return this.api.send('POST', path`/live/${id}/guests/invite/answer`, { body: { accept }, signal })
  }

  /** Guests leave the stage. */
  leaveStage(id: string, memberId: string, how: Goodbye) {
    return this.api.send('DELETE', path`/live/${id}/guests/${memberId}`, said(how))
  }
}

export const liveRepositoryProvider = provider(
  'liveRepository',
  ref => new LiveRepository(ref.watch(apiClientProvider)),
)
