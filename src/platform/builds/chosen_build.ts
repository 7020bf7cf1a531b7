import { withRoom } from '../pictures/seen_pictures'

/** The one record that says which build the app starts with. Builds go by the digest of their list of files. */
export interface ChosenBuild {
  readonly active: string
  /** The build before, which stays until the active one has proved itself. */
  readonly previous?: string
  /** When the active one was last started; absent once it has said that it runs. */
  readonly triedAt?: number
  /** In milliseconds: how much time it had in earlier starts without saying that it runs. */
  readonly inVain?: number
  /** The version that never ran, until somebody has reported it. */
  readonly gaveUp?: string
  /** The build that never ran. */
  readonly failed?: string
}

/** Longer than a slow phone needs to begin, and shorter than anybody looks at nothing but the logo. */
const fairTime = 5_000

/** The record of a start at this moment. */
export function atStart(chosen: ChosenBuild, now: number): ChosenBuild {
  const { triedAt = now, inVain = 0 } = chosen
  // A phone that was put away in between has not tried all the while.
  const last = Math.min(Math.max(0, now - triedAt), fairTime)
  return { ...chosen, triedAt: now, inVain: inVain + last }
}

/** The build had twice its fair time, in however many starts, and never said that it runs. */
export const hasFailedToStart = ({ inVain = 0 }: ChosenBuild) => inVain >= 2 * fairTime

const table = 'chosen'

/** A database of its own: whatever happens to that of the app, the app starts. Also as a later worker has left it. */
async function open(): Promise<IDBDatabase> {
  const request = indexedDB.open('builds')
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

type Change = (known: ChosenBuild | undefined) => ChosenBuild | undefined

/**
 * Whole or not at all, also when the phone loses power right afterwards. Several may be at it, so the change begins with
 * what is stored. Gives what is stored then.
 */
export const changeChosenBuild = (change: Change) => withRoom(() => changeOnce(change))

async function changeOnce(change: Change): Promise<ChosenBuild | undefined> {
  const database = await open()
  try {
    const transaction = database.transaction(table, 'readwrite', { durability: 'strict' })
    const records = transaction.objectStore(table)
    const request = records.get(table)
    return await new Promise((resolve, reject) => {
      request.onsuccess = () => {
        try {
          const next = change(request.result)
          records.put(next, table)
          transaction.oncomplete = () => resolve(next)
        } catch (error) {
          reject(error)
        }
      }
      transaction.onabort = () => reject(transaction.error)
    })
  } finally {
    database.close()
  }
}
