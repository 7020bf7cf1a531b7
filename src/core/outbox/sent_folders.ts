import type { Files } from '@/platform/files/files'
import { memoryFiles } from '@/platform/files/memory_files'
import { SecretLost, type SecureStorage } from '@/platform/secure_storage'
import { reporter } from '../errors/reporter'
import { FileStore, type LocalStore } from '../storage/local_store'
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
  constructor(
    private readonly files: Files,
    private readonly secrets: SecureStorage,
  ) {}

  /** Those with something in them. */
  async accounts(): Promise<string[]> {
    const [open, sealed] = await Promise.all(
      [openFolder, sealedFolder].map(each => this.files.directories(each)),
    )
    return [...new Set([...open!, ...sealed!])]
  }

  storeOf = (userId: string): LocalStore =>
    new FileStore(userId === nobody ? memoryFiles() : this.files, `${openFolder}/${userId}`)

  async seal(userId: string) {
    const from = `${openFolder}/${userId}`
    if (!(await this.files.directories(openFolder)).includes(userId)) return
    // What was only noted becomes a file like the others.
    await new ParcelJournal(this.storeOf(userId)).read()
    await this.#move(from, `${sealedFolder}/${userId}`, (path, content) => this.secrets.seal(path, content))
  }

  /** Once the member is here: whatever waited in another place, or sealed, lies in the journal afterwards. */
  async open(userId: string, journal: ParcelJournal) {
    if (userId === nobody) return
    if ((await this.files.directories(sealedFolder)).includes(userId))
      await this.#move(`${sealedFolder}/${userId}`, `${openFolder}/${userId}`, (path, content) =>
        this.secrets.unseal(path, content),
      )
    await takeOverOlderQueue(new FileStore(this.files, `local/${userId}`), journal)
  }

  async remove(userId: string) {
    for (const folder of [openFolder, sealedFolder]) await this.files.removeDirectory(`${folder}/${userId}`)
  }

  /** All of it is there before anything goes: a page that ends halfway begins again. */
  async #move(from: string, to: string, change: (path: string, content: Blob) => Promise<Blob>) {
    for (const part of await this.files.directories(from))
      for (const name of await this.files.list(`${from}/${part}`)) {
        const path = `${part}/${name}`
        const content = await this.files.open(`${from}/${path}`)
        if (!content) continue
        try {
          await this.files.write(`${to}/${path}`, await change(path, content), { durable: true })
        } catch (error) {
          if (!(error instanceof SecretLost)) throw error
          reporter.reportError(error, 'a sealed parcel')
        }
      }
    await this.files.removeDirectory(from)
  }
}
