import type { SecureStorage } from '@/platform/files/secure_storage'
import { exclusively } from '@/platform/page/locks'
import { Turns } from '@/platform/time/turns'
import { reporter } from '../errors/reporter'
import { Json, type JsonObject, parseJson, type Reader } from '../json'

/** Long enough to look for a mail and to fill in a form. */
const lifetime = 60 * 60_000

/**
 * A step of the way into the app. It outlives the page: phones discard it while its person reads the code in
 * another app. In protected storage, for it holds what opens an account, and what nobody else should read.
 */
export class KeptRecord<T extends object> {
  readonly #turns = new Turns()

  constructor(
    private readonly secrets: Pick<SecureStorage, 'read' | 'write' | 'delete'>,
    private readonly key: string,
    private readonly readRecord: Reader<T>,
  ) {}

  async read(): Promise<T | undefined> {
    return (await this.#take(() => this.#stored()))?.value
  }

  /** Fails for nobody: a record that cannot be kept is no reason to stop somebody. */
  async write(value: T, keptAt = new Date()): Promise<void> {
    const record: JsonObject = { ...value, keptAt }
    await this.#takeAlone(async () => {
      const other = (await this.#stored().catch(() => undefined))?.keptAt
      // The service worker writes, too, and may have been quicker with something later.
      if (other && other > keptAt && other <= new Date()) return
      await this.secrets.write(this.key, JSON.stringify(record))
    })
  }

  /** Reads the record, and forgets it when `isDone` says so. Nobody writes meanwhile. */
  async settle(isDone: (value: T, keptAt: Date) => boolean): Promise<void> {
    await this.#takeAlone(async () => {
      const stored = await this.#stored()
      if (stored && isDone(stored.value, stored.keptAt)) await this.secrets.delete(this.key)
    })
  }

  async clear(): Promise<void> {
    await this.#take(() => this.secrets.delete(this.key))
  }

  async #stored() {
    const record = await this.secrets.read(this.key)
    if (record === undefined) return undefined
    const json = Json.of(parseJson(record))
    const keptAt = json.time('keptAt')
    if (keptAt.getTime() <= Date.now() - lifetime) return undefined
    return { value: this.readRecord(json), keptAt }
  }

  #takeAlone(work: () => Promise<void>): Promise<void> {
    return this.#take(() => exclusively(this.key, work))
  }

  #take<R>(work: () => Promise<R>): Promise<R | undefined> {
    return this.#turns.take(this.key, work).catch(error => {
      reporter.reportError(error, `not kept: ${this.key}`)
      return undefined
    })
  }
}
