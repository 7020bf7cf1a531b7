import { provider } from '../container/container'
import { meansFull, withRoom } from '../pictures/seen_pictures'

/** The phone did not store or give something. Refused: the browser lets the app keep nothing at all. */
export class FileError extends Error {
  override readonly name = 'FileError'

  constructor(
    readonly kind: 'full' | 'refused' | 'unreadable',
    cause: unknown,
  ) {
    super(`${kind}: ${cause}`, { cause })
  }
}

type Table = 'files' | 'secrets'

/** Everything that the app keeps on the phone: one database, opened when first needed and whenever it was lost. */
export class Database {
  #opening: Promise<IDBDatabase> | undefined
  #askedToStay = false
  readonly #running = new Set<IDBTransaction>()
  /** Pending while this page was left and may come back. */
  #isHere = Promise.resolve()

  constructor() {
    // Safari keeps a page that was left as it is, and the next one would wait for ever for what it was doing here.
    // That begins again when the page comes back.
    globalThis.addEventListener?.('pagehide', ({ persisted }: PageTransitionEvent) => {
      if (!persisted) return
      this.#isHere = new Promise(back => addEventListener('pageshow', () => back(), { once: true }))
      for (const transaction of this.#running) stop(transaction)
    })
  }

  /**
   * Happens whole or not at all. Durable: also when the phone loses power right afterwards, or is full of pictures that
   * were only seen.
   */
  change<T>(
    table: Table,
    work: (store: IDBObjectStore) => IDBRequest<T>,
    { durable = false } = {},
  ): Promise<T> {
    const run = (durability: IDBTransactionDurability) =>
      this.#run(connection =>
        this.#settled(connection.transaction(table, 'readwrite', { durability }), table, work),
      )
    if (!durable) return run('relaxed')
    this.#askToStay()
    return withRoom(() => run('strict'))
  }

  look<T>(table: Table, work: (store: IDBObjectStore) => IDBRequest<T>): Promise<T> {
    return this.#run(connection => this.#settled(connection.transaction(table), table, work))
  }

  /** Asks the browser to keep everything, which it may otherwise throw away when the phone runs out of room. */
  #askToStay() {
    if (this.#askedToStay) return
    this.#askedToStay = true
    globalThis.navigator?.storage?.persist?.().catch(() => {})
  }

  #settled<T>(transaction: IDBTransaction, table: Table, work: (store: IDBObjectStore) => IDBRequest<T>) {
    const ended = new AbortController()
    return new Promise<T>((resolve, reject) => {
      const request = work(transaction.objectStore(table))
      const fail = () => reject(transaction.error ?? new DOMException('aborted', 'AbortError'))
      // What was read is there before the browser has put the transaction away.
      const done = transaction.mode === 'readonly' ? request : transaction
      done.addEventListener(done === request ? 'success' : 'complete', () => resolve(request.result))
      transaction.onabort = fail
      // What begins while Chromium closes the database is never answered.
      transaction.db.addEventListener('close', fail, { signal: ended.signal })
      this.#running.add(transaction)
    }).finally(() => {
      ended.abort()
      this.#running.delete(transaction)
    })
  }

  async #run<T>(transact: (connection: IDBDatabase) => Promise<T>): Promise<T> {
    for (let attempt = 1; ; attempt++) {
      const opening = (this.#opening ??= open(() => forget()))
      const forget = () => {
        if (this.#opening === opening) this.#opening = undefined
      }
      let connection: IDBDatabase | undefined
      try {
        connection = await opening
        await this.#isHere
        return await transact(connection)
      } catch (error) {
        if (connection && !(error instanceof DOMException)) throw error
        forget()
        connection?.close()
        if (meansFull(error)) throw new FileError('full', error)
        // The browser closes databases at will and may tell so only afterwards. Nothing of the work took effect.
        const wasClosed = isCalled(error, 'AbortError', 'InvalidStateError', 'UnknownError')
        if (!wasClosed || attempt === 3) throw new FileError(connection ? 'unreadable' : 'refused', error)
      }
    }
  }
}

/** Later versions may add tables and leave these as they are: the phone may go back to this build. */
const version = 1

async function open(lost: () => void): Promise<IDBDatabase> {
  const connection = await connect(version).catch(error => {
    if (isCalled(error, 'VersionError')) return connect()
    throw error
  })
  connection.onclose = lost
  connection.onversionchange = () => {
    lost()
    connection.close()
  }
  return connection
}

/** Without a version, the database opens as a newer build has left it. */
async function connect(version?: number): Promise<IDBDatabase> {
  const request = indexedDB.open('tavo', version)
  request.onupgradeneeded = () => {
    const files = request.result.createObjectStore('files' satisfies Table, {
      keyPath: ['directory', 'name'],
    })
    files.createIndex('age', ['directory', 'modified'])
    request.result.createObjectStore('secrets' satisfies Table)
  }
  return new Promise((resolve, reject) => {
    request.onsuccess = () => resolve(request.result)
    request.onerror = () => reject(request.error)
  })
}

function stop(transaction: IDBTransaction) {
  try {
    transaction.abort()
  } catch {
    // The transaction has ended by itself.
  }
}

const isCalled = (error: unknown, ...names: string[]) =>
  error instanceof DOMException && names.includes(error.name)

export const databaseProvider = provider('database', () => new Database(), { keepAlive: true })
