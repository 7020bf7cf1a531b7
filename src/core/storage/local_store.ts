import { family, provider } from '@/platform/container/container'
import { FileError } from '@/platform/files/database'
import { type Files, filesProvider } from '@/platform/files/files'
import { after } from '@/platform/time/timers'
import { Turns } from '@/platform/time/turns'
import { reporter } from '../errors/reporter'
import { FormatError, Json, type JsonObject, parseJson } from '../json'
import { fileOfKey, keyOfFile } from './key_names'

const mostEntries = 300
const writesBetweenPrunings = 50
/** In milliseconds. */
const pruningDelay = 10_000

/**
 * What the app remembers across restarts: JSON objects under keys, and files that features keep beside them.
 * Keys that begin with "durable:" hold journals and queues; everything else is a cache and may be dropped.
 */
export class LocalStore {
  readonly #turns = new Turns()
  readonly #running = new Set<Promise<unknown>>()
  #isOpen = true
  /** By directory: how many writes are left until it is pruned. The first one prunes what many short runs have left. */
  readonly #writesUntilPruning = new Map<string, number>()

  constructor(
    private readonly files: Files,
    private readonly directory: string,
    /** No work begins before. */
    private readonly ready = Promise.resolve(),
  ) {}

  /** Refuses new work at once, and holds nothing from then on; settles when what was running has ended. */
  async close() {
    this.#isOpen = false
    await Promise.allSettled(this.#running)
  }

  read(key: string) {
    const path = this.#path(key)
    return this.#inTurn(key, () => (isDurable(key) ? this.#read(path) : this.#readCached(path)))
  }

  /** Only a durable write fails at its caller, and counts once the phone has really stored it. */
  write(key: string, value: JsonObject, { durable = false } = {}) {
    return this.#inTurn(key, async () => {
      const bytes = bytesOf(value)
      if (durable) return this.files.write(this.#path(key), bytes, { durable })
      try {
        await this.files.write(this.#path(key), bytes)
        this.#prune(this.directory, mostEntries)
      } catch (error) {
        if (!(error instanceof FileError)) throw error
        reporter.reportError(error, `not kept on the phone: ${key}`)
      }
    })
  }

  remove(key: string) {
    return this.#inTurn(key, async () => {
      const removed = this.files.remove(this.#path(key))
      await (isDurable(key) ? removed : removed.catch(ignoreFileError))
    })
  }

  /** The prefix "durable:…" looks among the durable keys, any other among the rest. */
  keys(prefix: string) {
    const directory = isDurable(prefix) ? `${this.directory}/durable` : this.directory
    return this.#run(async () => {
      const names = await this.files.list(directory)
      return names.map(keyOfFile).filter(key => key.startsWith(prefix))
    }, none)
  }

  /** Records of one kind, by id, written together. They are bounded apart from everything else. */
  keepRecords(kind: string, records: ReadonlyMap<string, JsonObject>, most: number) {
    const directory = this.#recordsPath(kind)
    return this.#inTurn(directory, async () => {
      const contents = Array.from(records, ([id, record]) => [fileOfKey(id), bytesOf(record)] as const)
      try {
        await this.files.writeAll(directory, new Map(contents))
        this.#prune(directory, most, records.size)
      } catch (error) {
        if (!(error instanceof FileError)) throw error
        reporter.reportError(error, `not kept on the phone: ${kind}`)
      }
    })
  }

  /** The records that are there for these ids, read together. */
  keptRecords(kind: string, ids: readonly string[]) {
    const directory = this.#recordsPath(kind)
    const read = async () => {
      const found = new Map<string, JsonObject>()
      const files = await this.files.readAll(directory, ids.map(fileOfKey)).catch(ignoreFileError)
      for (const [name, bytes] of files ?? []) {
        const record = await this.#parseCached(`${directory}/${name}`, bytes)
        if (record) found.set(keyOfFile(name), record)
      }
      return found
    }
    // Two lists open at a start, and neither is to wait until the other one is read.
    return this.#run(
      () => this.#turns.lookAfter(directory, read),
      () => new Map(),
    )
  }

  forgetRecord(kind: string, id: string) {
    const directory = this.#recordsPath(kind)
    return this.#inTurn(directory, () =>
      this.files.remove(`${directory}/${fileOfKey(id)}`).catch(ignoreFileError),
    )
  }

  keepFile(name: string, content: Blob) {
    return this.#run(() => this.files.write(this.#keptPath(name), content, { durable: true }), refuse)
  }

  keptFile(name: string) {
    return this.#run(() => this.files.open(this.#keptPath(name)), refuse)
  }

  deleteKeptFile(name: string) {
    return this.#run(() => this.files.remove(this.#keptPath(name)), nothing)
  }

  /** The names of the kept files that begin with the prefix. */
  keptFiles(prefix: string) {
    return this.#run(async () => {
      const names = await this.files.list(`${this.directory}/files`)
      return names.filter(name => name.startsWith(prefix))
    }, none)
  }

  /** For the few words that must outlast a page that is left the next moment. Apart from all other keys. */
  note(key: string, value: JsonObject | undefined) {
    if (this.#isOpen) this.files.note(this.#path(key), value && JSON.stringify(value))
  }

  noted(key: string) {
    if (!this.#isOpen) return undefined
    const words = this.files.noted(this.#path(key))
    try {
      return words === undefined ? undefined : Json.of(parseJson(words)).raw
    } catch (error) {
      if (!(error instanceof FormatError)) throw error
      reporter.reportError(error, `damaged note: ${key}`)
      return undefined
    }
  }

  /** All work passes here. What has begun before the end is finished. */
  #run<T>(operation: () => Promise<T>, whenClosed: () => T): Promise<T> {
    const running = this.ready.then(() => (this.#isOpen ? operation() : whenClosed()))
    this.#running.add(running)
    const end = () => void this.#running.delete(running)
    running.then(end, end)
    return running
  }

  #inTurn<T>(name: string, operation: () => Promise<T>) {
    return this.#run<T | undefined>(() => this.#turns.take(name, operation), nothing)
  }

  async #read(path: string) {
    const bytes = await this.files.read(path)
    return bytes && parse(bytes)
  }

  /** What cannot be read is as good as absent. */
  async #readCached(path: string) {
    const bytes = await this.files.read(path).catch(ignoreFileError)
    return bytes && this.#parseCached(path, bytes)
  }

  /** Reads an entry, and removes it when it is damaged. */
  async #parseCached(path: string, bytes: Uint8Array) {
    try {
      return parse(bytes)
    } catch (error) {
      if (!(error instanceof FormatError)) throw error
      await this.files.remove(path).catch(ignoreFileError)
      return undefined
    }
  }

  /** Later, since the first screen is read from the same database, and would wait for it. */
  #prune(directory: string, most: number, written = 1) {
    const left = (this.#writesUntilPruning.get(directory) ?? 1) - written
    this.#writesUntilPruning.set(directory, left > 0 ? left : writesBetweenPrunings)
    if (left <= 0)
      after(pruningDelay, () => void this.files.keepNewest(directory, most).catch(ignoreFileError))
  }

  #recordsPath(kind: string) {
    return `${this.directory}/records/${kind}`
  }

  #path(key: string) {
    return `${this.directory}/${isDurable(key) ? 'durable/' : ''}${fileOfKey(key)}`
  }

  #keptPath(name: string) {
    if (!/^[\w-][\w.-]*$/.test(name)) throw new FormatError('Invalid stored filename')
    return `${this.directory}/files/${name}`
  }
}

// What a closed store answers. A file that it has no more must not pass for one that is lost.
const nothing = () => undefined
const none = () => []
const refuse = () => {
  throw new Error('Account store closed')
}

const isDurable = (key: string) => key.startsWith('durable:')

const bytesOf = (value: JsonObject) => new TextEncoder().encode(JSON.stringify(value))

function parse(bytes: Uint8Array): JsonObject {
  let text: string
  try {
    text = new TextDecoder('utf-8', { fatal: true }).decode(bytes)
  } catch {
    throw new FormatError('not UTF-8')
  }
  return Json.of(parseJson(text)).raw
}

function ignoreFileError(error: unknown): undefined {
  if (!(error instanceof FileError)) throw error
}

/** What belongs to the phone, whoever is signed in. */
export const deviceStoreProvider = provider(
  'deviceStore',
  ref => new LocalStore(ref.watch(filesProvider), 'local/device'),
  { keepAlive: true },
)

/** What belongs to one account, and goes with it, for whoever has no session of it: the service worker. */
export const storeOfProvider = family(
  'storeOf',
  (ref, userId: string) => new LocalStore(ref.watch(filesProvider), `local/${userId}`),
)
