import { reporter } from '@/core/errors/reporter'
import { realtimeClientProvider } from '@/core/realtime/realtime_client'
import { RefreshQueue } from '@/core/refresh_queue'
import { relationsRevisionProvider } from '@/features/people/presentation/relations_revision'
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
  #changes = 0
  readonly #questions = new RefreshQueue(() => this.#ask())

  constructor(
    private readonly service: Pick<PresenceRepository, 'watch'>,
    private readonly userId: string,
  ) {
    super(undefined)
  }

  change(presence: PeerPresence) {
    this.#changes++
    this.state = presence
  }

  /** Asks, and has the service tell of changes from then on. */
  watch() {
    return this.#questions.request()
  }

  async #ask() {
    const { userId } = this
    const changes = this.#changes
    const answer = await this.service.watch(userId).catch(error => {
      reporter.recordMessage(`presence of ${userId} not watched: ${error}`)
      return undefined
    })
    if (!this.isCurrent) return
    if (changes === this.#changes) this.state = answer
    // Of an answer and a change that came before it, nobody can tell which is older.
    else void this.watch()
  }
}

/** By the member's id. The service is told when nobody here looks at that member any more. */
export const peerPresenceProvider = controllerFamily('peerPresence', (ref, userId: string) => {
  const service = ref.watch(presenceRepositoryProvider)
  const peer = new PeerPresenceController(service, userId)
  const watch = () => void peer.watch()

  const changes = ref.watch(presenceChangesProvider)
  ref.onDispose(changes.listen(change => change.userId === userId && peer.change(change.presence)))
  ref.onDispose(() => service.unwatch(userId))

  // A new connection knows nothing of what the last one was asked to watch.
  ref.onDispose(ref.watch(realtimeClientProvider).connected.listen(watch))
  // Both decide what the service shows.
  ref.listen(relationsRevisionProvider, watch)
  ref.listen(myPrivacyProvider, ({ value: now }, before) => {
    if (now && before?.value && now.showActivity !== before.value.showActivity) watch()
  })
  watch()
  return peer
})
