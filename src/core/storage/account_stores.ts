import { provider } from '@/platform/container/container'
import { type Files, filesProvider } from '@/platform/files/files'
import { memoryFiles } from '@/platform/files/memory_files'
import { sessionGenerationProvider, sessionProvider } from '../auth/session'
import { reporter } from '../errors/reporter'
import type { JsonObject } from '../json'
import { accountsWithFolder } from './account_folders'
import { FileStore, type LocalStore } from './local_store'

/** The store of one account during one session. Once closed it holds nothing and takes nothing. */
class AccountStore implements LocalStore {
  readonly #store: LocalStore
  readonly #ready: Promise<void>
  readonly #running = new Set<Promise<unknown>>()
  #isOpen = true

  constructor(store: LocalStore, ready: Promise<void>) {
    this.#store = store
    this.#ready = ready
  }

  /** Refuses new work at once; settles when what was running has ended. */
  async close() {
    this.#isOpen = false
    await Promise.allSettled(this.#running)
  }

  read(key: string) {
    return this.#run(store => store.read(key), undefined)
  }

  write(key: string, value: JsonObject, options?: { durable?: boolean }) {
    return this.#run(store => store.write(key, value, options), undefined)
  }

  remove(key: string) {
    return this.#run(store => store.remove(key), undefined)
  }

  keys(prefix: string) {
    return this.#run(store => store.keys(prefix), [])
  }

  keepRecords(kind: string, records: ReadonlyMap<string, JsonObject>, most: number) {
    return this.#run(store => store.keepRecords(kind, records, most), undefined)
  }

  keptRecords(kind: string, ids: readonly string[]) {
    return this.#run<ReadonlyMap<string, JsonObject>>(store => store.keptRecords(kind, ids), new Map())
  }

  forgetRecord(kind: string, id: string) {
    return this.#run(store => store.forgetRecord(kind, id), undefined)
  }

  keepFile(name: string, content: Blob) {
    return this.#run(store => store.keepFile(name, content), closed)
  }

  keptFile(name: string) {
    return this.#run(store => store.keptFile(name), closed)
  }

  deleteKeptFile(name: string) {
    return this.#run(store => store.deleteKeptFile(name), undefined)
  }

  keptFiles(prefix: string) {
    return this.#run(store => store.keptFiles(prefix), [])
  }

  note(key: string, value: JsonObject | undefined) {
    if (this.#isOpen) this.#store.note(key, value)
  }

  noted(key: string) {
    return this.#isOpen ? this.#store.noted(key) : undefined
  }

  #run<T>(operation: (store: LocalStore) => Promise<T>, whenClosed: T | typeof closed): Promise<T> {
    const running = this.#ready.then(() => {
      if (this.#isOpen) return operation(this.#store)
      if (whenClosed === closed) throw new Error('Account store closed')
      return whenClosed as T
    })
    this.#running.add(running)
    const end = () => void this.#running.delete(running)
    running.then(end, end)
    return running
  }
}

const closed = Symbol('closed')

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
    const store = new AccountStore(new FileStore(files, `${this.folder}/${userId ?? 'nobody'}`), this.#quiet)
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
export const localStoreProvider = provider<LocalStore>(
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
