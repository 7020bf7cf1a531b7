import { provider } from '../container/container'
import { type Database, databaseProvider, FileError } from './database'
import { notes } from './notes'

export type Content = Uint8Array<ArrayBuffer> | Blob

/**
 * The files that the app keeps on the phone, under paths such as "local/device/bWU.json". Directories exist
 * as long as they hold something. Whatever cannot be done fails with a `FileError`.
 */
export interface Files {
  read(path: string): Promise<Uint8Array<ArrayBuffer> | undefined>
  /** Reads files of one directory, by their names, in one go. Those that are not there are left out. */
  readAll(directory: string, names: readonly string[]): Promise<ReadonlyMap<string, Uint8Array<ArrayBuffer>>>
  /** For media: the bytes stay on the disk until somebody uses them. */
  open(path: string): Promise<Blob | undefined>
  /** Whole or not at all. Durable: also when the phone loses power right afterwards. */
  write(path: string, content: Content, options?: { durable?: boolean }): Promise<void>
  /** False when the file was there already. Of several who try at once, also in other windows, one succeeds. */
  create(path: string, content: Content): Promise<boolean>
  /** Writes files of one directory, by their names: all of them or none. */
  writeAll(directory: string, contents: ReadonlyMap<string, Content>): Promise<void>
  remove(path: string): Promise<void>
  /** The names of the files that lie directly in the directory. */
  list(directory: string): Promise<string[]>
  /** The names of the directories that lie directly in the directory. */
  directories(directory: string): Promise<string[]>
  /** Removes the directory with everything below it. */
  removeDirectory(directory: string): Promise<void>
  /** Removes the files of the directory that were written longest ago, but for so many. */
  keepNewest(directory: string, count: number): Promise<void>
  /**
   * A few words, kept within the call: they are there though the page is left the next moment, when a file would not
   * be written yet. Where the phone can't do that, they are not kept. Notes and files don't see each other.
   */
  note(path: string, words: string | undefined): void
  noted(path: string): string | undefined
}

export const filesProvider = provider<Files>('files', ref => new DatabaseFiles(ref.watch(databaseProvider)), {
  keepAlive: true,
})

interface StoredFile {
  /** With the slash at its end, so that everything below a directory is one range of keys. */
  readonly directory: string
  readonly name: string
  readonly modified: number
  readonly content: Content
  /** The MIME type, where a blob was stored as bytes. */
  readonly type?: string
}

class DatabaseFiles implements Files {
  /** False once the browser has refused a blob, as Safari does in private windows. */
  #storesBlobs = true

  constructor(private readonly database: Database) {}

  async read(path: string) {
    const file = await this.#file(path)
    return file && bytesOf(file)
  }

  async readAll(directory: string, names: readonly string[]) {
    if (names.length === 0) return new Map()
    let asked: IDBRequest<StoredFile | undefined>[] = []
    await this.database.look('files', files => {
      asked = names.map(name => files.get([`${directory}/`, name]))
      return asked.at(-1)!
    })
    const found = asked.flatMap(({ result }) => result ?? [])
    return new Map(await Promise.all(found.map(async file => [file.name, await bytesOf(file)] as const)))
  }

  async open(path: string) {
    const { content, type = '' } = (await this.#file(path)) ?? {}
    if (!(content instanceof Blob)) return content && new Blob([content], { type })
    // Chromium gives a blob also when its bytes are gone from the disk.
    await content
      .slice(0, 1)
      .arrayBuffer()
      .catch(cause => {
        throw new FileError('unreadable', cause)
      })
    return content
  }

  async write(path: string, content: Content, options?: { durable?: boolean }) {
    const [directory, name] = split(path)
    const put = async (file: Pick<StoredFile, 'content' | 'type'>) => {
      const stored: StoredFile = { directory, name, modified: Date.now(), ...file }
      await this.database.change('files', files => files.put(stored), options)
    }
    if (!(content instanceof Blob)) return put({ content })
    if (this.#storesBlobs) {
      try {
        return await put({ content })
      } catch (error) {
        if (!(error instanceof FileError) || error.kind !== 'unreadable') throw error
        this.#storesBlobs = false
      }
    }
    await put({ content: new Uint8Array(await content.arrayBuffer()), type: content.type })
  }

  async create(path: string, content: Content) {
    const [directory, name] = split(path)
    const file: StoredFile = { directory, name, modified: Date.now(), content }
    const known = await this.database.change('files', files => {
      const known = files.getKey([directory, name])
      known.onsuccess = () => known.result ?? files.put(file)
      return known
    })
    return known === undefined
  }

  async writeAll(directory: string, contents: ReadonlyMap<string, Content>) {
    if (contents.size === 0) return
    const modified = Date.now()
    await this.database.change('files', files => {
      const written = Array.from(contents, ([name, content]) =>
        files.put({ directory: `${directory}/`, name, modified, content } satisfies StoredFile),
      )
      return written.at(-1)!
    })
  }

  async remove(path: string) {
    await this.database.change('files', files => files.delete(split(path)))
  }

  async list(directory: string) {
    const keys = await this.database.look('files', files => files.getAllKeys(directlyIn(directory)))
    return keys.map(key => (key as [string, string])[1])
  }

  async directories(directory: string) {
    const keys = await this.database.look('files', files => files.getAllKeys(below(directory)))
    const stored = keys.map(key => (key as [string, string])[0].slice(directory.length + 1))
    const paths = [...stored, ...notes.below(directory)].filter(path => path.includes('/'))
    return [...new Set(paths.map(path => path.slice(0, path.indexOf('/'))))]
  }

  async removeDirectory(directory: string) {
    for (const path of notes.below(directory)) notes.write(`${directory}/${path}`, undefined)
    await this.database.change('files', files => files.delete(below(directory)))
  }

  async keepNewest(directory: string, count: number) {
    await this.database.change('files', files => {
      const byAge = files.index('age').getAllKeys(directlyIn(directory))
      byAge.onsuccess = () => {
        for (const key of byAge.result.toReversed().slice(count)) files.delete(key)
      }
      return byAge
    })
  }

  note = notes.write
  noted = notes.read

  #file(path: string): Promise<StoredFile | undefined> {
    return this.database.look('files', files => files.get(split(path)))
  }
}

const bytesOf = async ({ content }: StoredFile) =>
  content instanceof Blob ? new Uint8Array(await content.arrayBuffer()) : content

function split(path: string): [directory: string, name: string] {
  const start = path.lastIndexOf('/') + 1
  return [path.slice(0, start), path.slice(start)]
}

// Lists come after every text and number in the order of keys, and "0" right after "/".
const directlyIn = (directory: string) => IDBKeyRange.bound([`${directory}/`], [`${directory}/`, []])
const below = (directory: string) => IDBKeyRange.bound([`${directory}/`], [`${directory}0`])
