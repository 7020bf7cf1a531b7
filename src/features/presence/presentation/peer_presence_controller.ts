import { reporter } from '@/core/errors/reporter'
import { connectionStatusProvider } from '@/core/realtime/connection_status'
import { realtimeClientProvider } from '@/core/realtime/realtime_client'
import { Answers } from '@/core/values/answers'
import { keepTrue, Upkeep } from '@/core/values/upkeep'
import { relationNewsProvider } from '@/features/people/data/relations'
import { myPrivacyProvider } from '@/features/privacy/presentation/privacy_actions'
import { Controller, controllerFamily } from '@/platform/container/container'
import {
  type PresenceRepository,
  presenceChangesProvider,
  presenceRepositoryProvider,
} from '../data/presence_repository'
import type { PeerPresence } from '../domain/peer_presence'

/** Whether another member is there. Undefined as long as that is not known. */
class PeerPresenceController extends Controller<PeerPresence | undefined> {
  readonly upkeep = new Upkeep(doubtedAt => (this.#askedAt <= doubtedAt ? () => this.#ask() : undefined))
  readonly #answers = new Answers<PeerPresence | undefined>(() => this.isCurrent)
  #askedAt = 0

  constructor(
    private readonly service: Pick<PresenceRepository, 'watch'>,
    private readonly userId: string,
  ) {
    super(undefined)
  }

  change(presence: PeerPresence) {
    this.#answers.changed(() => presence)
    this.state = presence
  }

  /** Without a connection, nobody would tell that the other member has left: so they don't show as online. */
  lineIsGone() {
    if (this.state?.kind === 'online') this.state = undefined
  }

  /** Asks, and has the service tell of changes from then on. */
  async watch() {
    await this.#ask().catch(error => this.upkeep.failed(error))
  }

  async #ask() {
    this.#askedAt = performance.now()
    this.#answers.overtake()
    try {
      const news = await this.#answers.ask(() => this.service.watch(this.userId))
      if (!news) return
      this.state = news.withNews(news.answer)
      // A change came before this answer, and nobody can tell which of the two is older: so ask again.
      if (this.state !== news.answer) void this.watch()
    } catch (error) {
      reporter.recordMessage(`presence of ${this.userId} not watched: ${error}`)
      this.#askedAt = Number.NEGATIVE_INFINITY
      this.lineIsGone()
      throw error
    }
  }

  override dispose() {
    this.upkeep.stop()
  }
}

/** The presence of a member, by id. The service is told when nobody here looks at that member any more. */
export const peerPresenceProvider = controllerFamily('peerPresence', (ref, userId: string) => {
  const service = ref.watch(presenceRepositoryProvider)
  const peer = new PeerPresenceController(service, userId)

  const changes = ref.watch(presenceChangesProvider)
  ref.onDispose(changes.listen(change => change.userId === userId && peer.change(change.presence)))
  ref.onDispose(() => service.unwatch(userId))

  const ask = () => peer.upkeep.mayHaveChanged()
  // A new connection knows nothing of what the last one was asked to watch.
  ref.onDispose(ref.watch(realtimeClientProvider).connected.listen(ask))
  // Relations and the member's own privacy decide what the service shows.
  keepTrue(ref, peer, relationNewsProvider)
  ref.listen(myPrivacyProvider, ({ value: now }, before) => {
    if (now && before?.value && now.showActivity !== before.value.showActivity) ask()
  })
  ref.listen(connectionStatusProvider, status => status === 'connecting' && peer.lineIsGone())
  void peer.watch()
  return peer
})
