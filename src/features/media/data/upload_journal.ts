import { reporter } from '@/core/errors/reporter'
import { Json, type JsonObject, present } from '@/core/json'
import type { LocalStore } from '@/core/storage/local_store'

/** What the service was told of a file. Everything else about its upload the service knows itself. */
export interface UploadEntry {
  /** The service acts on a declaration only once under this key. */
  readonly requestId: string
  readonly declaration: JsonObject
  readonly mediaId?: string
}

/** A file that the account's store keeps is uploaded under its name there, and goes on after a restart. */
export interface JournalledFile {
  readonly content: Blob
  readonly keptAs?: string | undefined
}

const prefix = 'durable:media.'

const readEntry = (json: Json): UploadEntry =>
  present({
    requestId: json.text('requestId'),
    declaration: json.object('declaration').raw,
    mediaId: json.optional.text('mediaId'),
  })

/** Knows which files have been declared, so that none is sent as two. An entry lasts as long as its file. */
export class UploadJournal {
  /** The entries of all files, also of those that the store keeps only later. */
  readonly #known = new WeakMap<Blob, UploadEntry>()
  /** The names under which the store keeps the files. */
  readonly #names = new WeakMap<Blob, string>()

  constructor(private readonly store: LocalStore) {}

  async read({ content, keptAs }: JournalledFile): Promise<UploadEntry | undefined> {
    const known = this.#known.get(content)
    if (known || keptAs === undefined) return known
    try {
      const entry = await this.store.read(prefix + keptAs)
      return entry && readEntry(Json.of(entry))
    } catch (error) {
      // The next write replaces the unreadable entry.
      reporter.reportError(error, 'media upload journal entry unreadable')
      return undefined
    }
  }

  /** The store keeps the file from now on: an upload that has begun already can go on after a restart, too. */
  async keep(file: JournalledFile) {
    const known = this.#known.get(file.content)
    if (file.keptAs === undefined) return
    this.#names.set(file.content, file.keptAs)
    if (known) await this.write(file, known)
  }

  async write(
    { content, keptAs = this.#names.get(content) }: JournalledFile,
    entry: UploadEntry,
  ): Promise<void> {
    this.#known.set(content, entry)
    if (keptAs === undefined) return
    // On a full phone, the upload goes on all the same. Only if the page ends before that, it begins anew.
    await this.store
      .write(prefix + keptAs, { ...entry }, { durable: true })
      .catch(error => reporter.reportError(error, 'media upload not journalled'))
  }

  async forget({ content, keptAs = this.#names.get(content) }: JournalledFile): Promise<void> {
    this.#known.delete(content)
    if (keptAs !== undefined) await this.#remove(prefix + keptAs)
  }

  /** Forgets the files that are no longer kept. */
  async tidy(): Promise<void> {
    try {
      // Entries first, then files: since a file is kept before its upload begins, no new entry lacks its file here.
      const keys = await this.store.keys(prefix)
      const kept = new Set(await this.store.keptFiles(''))
      await Promise.all(keys.filter(key => !kept.has(key.slice(prefix.length))).map(key => this.#remove(key)))
    } catch (error) {
      reporter.reportError(error, 'media upload journal not tidied')
    }
  }

  #remove(key: string) {
    return this.store
      .remove(key)
      .catch(error => reporter.reportError(error, 'media upload journal entry not removed'))
  }
}
