import { provider } from '../container/container'

export type FileErrorKind = 'full' | 'refused' | 'unreadable'

/** The phone did not store or give something. Refused: the browser lets the app keep nothing at all. */
export class FileError extends Error {
  override readonly name = 'FileError'

  constructor(
    readonly kind: FileErrorKind,
    cause: unknown,
  ) {
    super(`${kind}: ${cause}`, { cause })
  }
}

export type Table = 'files' | 'secrets'

/** Everything that the app keeps on the phone: one database, opened when first needed and whenever it was lost. */
export class Database {
  readonly #name: string
  #opening: Promise<IDBDatabase> | undefined

  constructor(name: string) {
    this.#name = name
  }

  /** Happens whole or not at all. Durable: also when the phone loses power right afterwards. */
  change<T>(
    table: Table,
    work: (store: IDBObjectStore) => IDBRequest<T>,
    { durable = false } = {},
  ): Promise<T> {
    return this.#run(connection => {
      const options = { durability: durable ? ('strict' as const) : ('relaxed' as const) }
      return settled(connection.transaction(table, 'readwrite', options), table, work)
    })
  }

  look<T>(table: Table, work: (store: IDBObjectStore) => IDBRequest<T>): Promise<T> {
    return this.#run(connection => settled(connection.transaction(table), table, work))
  }

  async #run<T>(transact: (connection: IDBDatabase) => Promise<T>): Promise<T> {
    for (let attempt = 1; ; attempt++) {
      const opening = (this.#opening ??= open(this.#name, () => forget()))
      const forget = () => {
        if (this.#opening === opening) this.#opening = undefined
      }
      const connection = await opening.catch((error: unknown) => {
        forget()
        throw new FileError(isFull(error) ? 'full' : 'refused', error)
      })
      try {
        return await transact(connection)
      } catch (error) {
        if (!(error instanceof DOMException)) throw error
        if (isFull(error)) throw new FileError('full', error)
        if (attempt === 2) throw new FileError('unreadable', error)
        // The browser closes databases at will and may tell so only afterwards. Nothing of the work took effect.
        forget()
        connection.close()
      }
    }
  }
}

async function open(name: string, lost: () => void): Promise<IDBDatabase> {
  const request = indexedDB.open(name, 1)
  request.onupgradeneeded = () => {
    const files = request.result.createObjectStore('files' satisfies Table, {
      keyPath: ['directory', 'name'],
    })
    files.createIndex('age', ['directory', 'modified'])
    request.result.createObjectStore('secrets' satisfies Table)
  }
  const connection = await new Promise<IDBDatabase>((resolve, reject) => {
    request.onsuccess = () => resolve(request.result)
    request.onerror = () => reject(request.error)
  })
  connection.onclose = lost
  connection.onversionchange = () => {
    lost()
    connection.close()
  }
  return connection
}

function settled<T>(
  transaction: IDBTransaction,
  table: Table,
  work: (store: IDBObjectStore) => IDBRequest<T>,
): Promise<T> {
  return new Promise((resolve, reject) => {
    const request = work(transaction.objectStore(table))
    transaction.oncomplete = () => resolve(request.result)
    transaction.onabort = () => reject(transaction.error ?? request.error)
  })
}

const isFull = (error: unknown) => error instanceof DOMException && error.name === 'QuotaExceededError'

export const databaseProvider = provider('database', () => new Database('tavo'), { keepAlive: true })
