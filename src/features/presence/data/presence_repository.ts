import { isJsonObject, Json } from '@/core/json'
import { type RealtimeClient, realtimeClientProvider } from '@/core/realtime/realtime_client'
import { realtimeEvents } from '@/core/realtime/realtime_events'
import { provider } from '@/platform/container/container'
import { type PeerPresence, readPeerPresence } from '../domain/peer_presence'

/** Who is there, over the live line to the service. */
export class PresenceRepository {
  constructor(private readonly line: Pick<RealtimeClient, 'request' | 'emit'>) {}

  /** Asks whether a member is there. From then on, the service tells of each change. */
  async watch(userId: string): Promise<PeerPresence | undefined> {
    const { raw } = await this.line.request('presence:watch', { userId })
    const isKnown = raw.ok === true && isJsonObject(raw.presence)
    return isKnown ? readPeerPresence(Json.of(raw.presence)) : undefined
  }

  unwatch(userId: string) {
    this.line.emit('presence:unwatch', { userId })
  }

  reportActive(active: boolean) {
    this.line.emit('presence:active', { active })
  }
}

export const presenceRepositoryProvider = provider(
  'presenceRepository',
  ref => new PresenceRepository(ref.watch(realtimeClientProvider)),
)

interface PresenceChange {
  readonly userId: string
  readonly presence: PeerPresence
}

export const presenceChangesProvider = realtimeEvents<PresenceChange>('presenceChanges', {
  'presence:changed': json => ({ userId: json.text('userId'), presence: readPeerPresence(json) }),
})
