/** The one record that says which build the app starts with. Builds go by the digest of their list of files. */
export interface ChosenBuild {
  readonly active: string
  /** Stays until the active one has proved itself. */
  readonly previous?: string
  /** How often the active one had its time and did not say that it runs; absent once it has said so. */
  readonly trials?: number
  /** When it was last started. */
  readonly triedAt?: number
  /** The version that never ran, until somebody has reported it. */
  readonly gaveUp?: string
  /** The build that never ran. */
  readonly failed?: string
}

const table = 'chosen'

/** A database of its own: whatever happens to that of the app, the app starts. */
async function open(): Promise<IDBDatabase> {
  const request = indexedDB.open('builds', 1)
  request.onupgradeneeded = () => void request.result.createObjectStore(table)
  return new Promise((resolve, reject) => {
    request.onsuccess = () => resolve(request.result)
    request.onerror = () => reject(request.error)
  })
}

export async function readChosenBuild(): Promise<ChosenBuild | undefined> {
  const database = await open()
  try {
    const request = database.transaction(table).objectStore(table).get(table)
    return await new Promise((resolve, reject) => {
      request.onsuccess = () => resolve(request.result)
      request.onerror = () => reject(request.error)
    })
  } finally {
    database.close()
  }
}

/** Whole or not at all, also when the phone loses power right afterwards. */
export async function writeChosenBuild(build: ChosenBuild): Promise<void> {
  const database = await open()
  try {
    const transaction = database.transaction(table, 'readwrite', { durability: 'strict' })
    transaction.objectStore(table).put(build, table)
    await new Promise<void>((resolve, reject) => {
      transaction.oncomplete = () => resolve()
      transaction.onabort = () => reject(transaction.error)
    })
  } finally {
    database.close()
  }
}
