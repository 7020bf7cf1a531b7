import { provider } from '@/platform/container/container'
import { Turns } from '@/platform/time/turns'
import { type Shade, shadeProvider } from '@/platform/worker/shade'
import { sessionProvider } from '../auth/session'
import { reporter } from '../errors/reporter'
import { Json } from '../json'
import { deviceStoreProvider, type LocalStore } from '../storage/local_store'

const storeKey = 'push.recipient'

/** Whose news this phone announces. It outlives the app, for the service worker asks it while no page is open. */
export class PushRecipient {
  readonly #turns = new Turns()

  constructor(
    private readonly store: LocalStore,
    private readonly shade: Shade,
  ) {}

  async userId(): Promise<string | undefined> {
    const kept = await this.store.read(storeKey)
    return kept && Json.of(kept, storeKey).text('userId')
  }

  /** Changes whose news are announced. Nobody who has left is spoken of any more, whatever is still under way. */
  become(userId: string | undefined): Promise<void> {
    return this.#turns.take(storeKey, async () => {
      const before = await this.userId().catch(error => reporter.reportError(error, 'push recipient'))
      if (userId !== undefined && before === userId) return
      // First, and in any case: a full phone would go on with the news of the account before.
      await this.store.remove(storeKey)
      if (userId !== undefined) await this.store.write(storeKey, { userId }, { durable: true })
      for (const note of await this.shade.shown()) note.close()
    })
  }
}

export const pushRecipientProvider = provider(
  'pushRecipient',
  ref => new PushRecipient(ref.read(deviceStoreProvider), ref.read(shadeProvider)),
  { keepAlive: true },
)

/** A duty: the phone announces the news of whoever is signed in. */
export const pushRecipientDutyProvider = provider('pushRecipientDuty', ref => {
  const session = ref.watch(sessionProvider)
  if (session.phase === 'restoring') return
  ref
    .read(pushRecipientProvider)
    .become(session.phase === 'signedIn' ? session.userId : undefined)
    .catch(error => reporter.reportError(error, 'push recipient'))
})
