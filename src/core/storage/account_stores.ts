import { provider } from '@/platform/container/container'
import { type Files, filesProvider } from '@/platform/files/files'
import { memoryFiles } from '@/platform/files/memory_files'
import { sessionGenerationProvider, sessionProvider } from '../auth/session'
import { reporter } from '../errors/reporter'
import { accountsWithFolder } from './account_folders'
import { LocalStore } from './local_store'

/** Opens the stores of the accounts, one after the other: no store starts before the work of the last has ended. */
export class AccountStores {
  #quiet = Promise.resolve()

  constructor(
    private readonly files: Files,
    /** Holds one folder for each account. */
    private readonly folder: string,
  ) {}

  /** Without an account, what is written is gone with the next session. */
  open(userId: string | undefined): { store: LocalStore; close: () => void } {
    const files = userId === undefined ? memoryFiles() : this.files
    const store = new LocalStore(files, `${this.folder}/${userId ?? 'nobody'}`, this.#quiet)
    const close = () => {
      const ended = store.close()
      void this.whenQuiet(() => ended)
    }
    return { store, close }
  }

  /** Runs once all work of closed stores has ended, and before that of any store which is opened from now on. */
  whenQuiet<T>(work: () => Promise<T>): Promise<T> {
    const done = this.#quiet.then(work)
    this.#quiet = done.then(
      () => {},
      () => {},
    )
    return done
  }
}

const accountStoresProvider = provider(
  'accountStores',
  ref => new AccountStores(ref.watch(filesProvider), 'local'),
  {
    keepAlive: true,
  },
)

async function eraseAllBut(files: Files, userIds: ReadonlySet<string>) {
  for (const userId of await accountsWithFolder(files))
    if (!userIds.has(userId)) await files.removeDirectory(`local/${userId}`)
}

/** The store of the account that is signed in; another one for each session. */
export const localStoreProvider = provider(
  'localStore',
  ref => {
    ref.watch(sessionGenerationProvider)
    const session = ref.read(sessionProvider)
    const stores = ref.watch(accountStoresProvider)
    // Without certainty about the accounts kept here, all data stay: unsent messages may be among them.
    if (session.phase === 'signedOut' && session.remainingIds) {
      const { remainingIds } = session
      stores
        .whenQuiet(() => eraseAllBut(ref.read(filesProvider), remainingIds))
        .catch(error => reporter.reportError(error, 'local store not wiped'))
    }
    const { store, close } = stores.open(session.phase === 'signedIn' ? session.userId : undefined)
    ref.onDispose(close)
    return store
  },
  { keepAlive: true },
)
