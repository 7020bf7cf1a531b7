import { FileError } from '@/platform/files/database'
import type { Files } from '@/platform/files/files'
import { SecretLost, type SecureStorage } from '@/platform/files/secure_storage'
import { reporter } from '../errors/reporter'
import { AccountStores } from '../storage/account_stores'
import { LocalStore } from '../storage/local_store'
import { unlessLost } from '../storage/lost_files'
import { takeOverOlderQueue } from './older_queue'
import { ParcelJournal } from './parcel_journal'

/** In place of an account, while nobody is signed in: what is sent then is gone with the page. */
export const nobody = 'nobody'

const openFolder = 'sent'
const sealedFolder = 'sealed'

/**
 * Where parcels wait, a folder for each account. They are apart from all that it has read, which goes with its login:
 * what somebody has sent is their own. Without a login here it waits sealed, until the same member is back.
 */
export class SentFolders {
  readonly #stores: AccountStores

  constructor(
    private readonly files: Files,
    private readonly secrets: SecureStorage,
  ) {
    this.#stores = new AccountStores(files, openFolder)
  }

  /** The accounts that have left something here. */
  async accounts(): Promise<string[]> {
    const [open, sealed] = await Promise.all(
      [openFolder, sealedFolder].map(each => this.files.directories(each)),
    )
    return [...new Set([...open!, ...sealed!])]
  }

  /** The store of an account. Once that is closed, nothing is written any more. */
  storeOf = (userId: string) => this.#stores.open(userId === nobody ? undefined : userId)

  /** `isAway`: asked when it is time. The member may be back by then. */
  seal(userId: string, isAway: () => boolean): Promise<void> {
    const from = `${openFolder}/${userId}`
    return this.#stores.whenQuiet(async () => {
      if (!isAway() || !(await this.files.directories(openFolder)).includes(userId)) return
      const journal = new ParcelJournal(new LocalStore(this.files, from))
      // Parcels that were only noted become files like the others; if the phone is full, another time.
      await journal.read()
      if (journal.hasNotes) return
      await this.#move(from, `${sealedFolder}/${userId}`, (path, content) => this.secrets.seal(path, content))
    })
  }

  /**
   * Once the member is here: whatever waited in another place, or sealed, lies in the journal afterwards. What a full phone
   * can't unseal waits for another start, and holds up nothing else.
   */
  async open(userId: string, journal: ParcelJournal) {
    if (userId === nobody) return
    await this.#stores
      .whenQuiet(async () => {
        if ((await this.files.directories(sealedFolder)).includes(userId))
          await this.#move(`${sealedFolder}/${userId}`, `${openFolder}/${userId}`, (path, content) =>
            this.secrets.unseal(path, content),
          )
      })
      .catch(error => {
        if (!(error instanceof FileError && error.kind === 'full')) throw error
        reporter.reportError(error, 'sealed parcels wait for room')
      })
    await takeOverOlderQueue(new LocalStore(this.files, `local/${userId}`), journal)
  }

  remove(userId: string): Promise<void> {
    return this.#stores.whenQuiet(async () => {
      for (const folder of [openFolder, sealedFolder]) await this.files.removeDirectory(`${folder}/${userId}`)
    })
  }

  /** Copies everything before anything goes: a page that ends halfway begins again, and a full phone is left as it was. */
  async #move(from: string, to: string, change: (path: string, content: Blob) => Promise<Blob>) {
    const copied: string[] = []
    const copy = async (path: string) => {
      const content = await unlessLost(this.files.open(`${from}/${path}`), () => this.files.list(from))
      if (!content) return
      try {
        await this.files.write(`${to}/${path}`, await change(path, content), { durable: true })
        copied.push(`${to}/${path}`)
      } catch (error) {
        if (!(error instanceof SecretLost)) throw error
        reporter.reportError(error, 'a sealed parcel')
      }
    }
    try {
      for (const part of await this.files.directories(from))
        for (const name of await this.files.list(`${from}/${part}`)) await copy(`${part}/${name}`)
    } catch (error) {
      for (const path of copied) await this.files.remove(path)
      throw error
    }
    await this.files.removeDirectory(from)
  }
}
