import { controllerFamily, family, type Provider, provider } from '@/platform/container/container'
import { filesProvider } from '@/platform/files/files'
import { secureStorageProvider } from '@/platform/files/secure_storage'
import { lifecycleProvider } from '@/platform/page/lifecycle'
import { ApiException } from '../network/api_exception'
import { serviceClockProvider } from '../network/service_clock'
import { accountApiClientProvider } from '../providers'
import { Outbox } from './outbox'
import { ParcelJournal } from './parcel_journal'
import { parcelKindsProvider } from './parcel_kinds'
import { SentFolders } from './sent_folders'

const sentFoldersProvider = provider(
  'sentFolders',
  ref => new SentFolders(ref.watch(filesProvider), ref.watch(secureStorageProvider)),
  { keepAlive: true },
)

/** Where the parcels of an account wait, and what their couriers note down. */
export const sentStoreProvider = family('sentStore', (ref, userId: string) => {
  const { store, close } = ref.watch(sentFoldersProvider).storeOf(userId)
  ref.onDispose(close)
  return store
})

/**
 * What an account has sent off. It knows nothing of sessions: it goes on while another account is used, as long as this
 * phone keeps the login.
 */
export const outboxProvider = controllerFamily('outbox', (ref, userId: string) => {
  const folders = ref.watch(sentFoldersProvider)
  const parts = new Map<(userId: string) => Provider<unknown>, unknown>()
  /** A kind's courier or recall for this account. It lives as long as the outbox. */
  const partOf = <T>(family: (userId: string) => Provider<T>): T => {
    if (!parts.has(family)) {
      ref.listen(family(userId), now => parts.set(family, now))
      parts.set(family, ref.read(family(userId)))
    }
    return parts.get(family) as T
  }
  const outbox = new Outbox({
    journal: new ParcelJournal(ref.watch(sentStoreProvider(userId)), journal =>
      folders.open(userId, journal),
    ),
    async kindOf(name) {
      const kinds = await ref
        .read(parcelKindsProvider)()
        .catch(cause => {
          throw new ApiException({ cause })
        })
      return kinds.find(each => each.name === name)
    },
    courierOf: ({ courier }) => partOf(courier),
    recallOf: ({ recall }) => recall && partOf(recall),
    serviceTime: ref.watch(serviceClockProvider).lastingNow,
  })
  const lifecycle = ref.watch(lifecycleProvider)
  ref.onDispose(
    lifecycle.listen(() => {
      if (lifecycle.online && lifecycle.state === 'resumed') outbox.hurry()
    }),
  )
  return outbox
})

/** Which outboxes run: those of the accounts that have a login here. */
class Outboxes {
  readonly #running = new Map<string, () => void>()
  #here: ReadonlySet<string> = new Set()

  constructor(
    private readonly folders: SentFolders,
    /** Begins to send what an account has left; returns what stops that. */
    private readonly begin: (userId: string) => () => void,
  ) {}

  /** Sends what these accounts have left here. What others have left waits, sealed, until they are back. */
  async follow(userIds: ReadonlySet<string>, signedIn: string | undefined) {
    this.#here = userIds
    for (const userId of this.#running.keys()) if (!userIds.has(userId)) this.#end(userId)
    if (signedIn !== undefined) this.#start(signedIn)
    const left = await this.folders.accounts()
    for (const userId of left) if (this.#here.has(userId)) this.#start(userId)
    // Sealing comes last, for on a full phone it fails.
    for (const userId of left) await this.folders.seal(userId, () => !this.#here.has(userId))
  }

  /** This window stops sending, and another one goes on. */
  stop() {
    for (const userId of this.#running.keys()) this.#end(userId)
  }

  /** The member has left this phone, and wants nothing of theirs to be sent any more. */
  forget(userId: string): Promise<void> {
    this.#start(userId)
    this.#end(userId)
    return this.folders.remove(userId)
  }

  #start(userId: string) {
    if (!this.#running.has(userId)) this.#running.set(userId, this.begin(userId))
  }

  #end(userId: string) {
    this.#running.get(userId)?.()
    this.#running.delete(userId)
  }
}

export const outboxesProvider = provider(
  'outboxes',
  ref =>
    new Outboxes(ref.watch(sentFoldersProvider), userId => {
      const stop = ref.listen(outboxProvider(userId), () => {})
      return () => {
        stop()
        // At once: nothing is written or sent any more.
        ref.invalidate(sentStoreProvider(userId))
        ref.invalidate(accountApiClientProvider(userId))
      }
    }),
  { keepAlive: true },
)
