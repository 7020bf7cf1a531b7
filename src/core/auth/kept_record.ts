import type { SecureStorage } from '@/platform/secure_storage'
import { Turns } from '@/platform/turns'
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
    private readonly secrets: SecureStorage,
    private readonly key: string,
    private readonly readRecord: Reader<T>,
  ) {}

  read(): Promise<T | undefined> {
    return this.#take(async () => {
      const record = await this.secrets.read(this.key)
      const json = record === undefined ? undefined : Json.of(parseJson(record))
      return json && json.time('keptAt').getTime() > Date.now() - lifetime ? this.readRecord(json) : undefined
    })
  }

  /** What cannot be kept is no reason to stop somebody. */
  async write(value: T): Promise<void> {
    const record: JsonObject = { ...value, keptAt: new Date() }
    await this.#take(() => this.secrets.write(this.key, JSON.stringify(record)))
  }

  async clear(): Promise<void> {
    await this.#take(() => this.secrets.delete(this.key))
  }

  #take<R>(work: () => Promise<R>): Promise<R | undefined> {
    return this.#turns.take(this.key, work).catch(error => {
      reporter.reportError(error, `not kept: ${this.key}`)
      return undefined
    })
  }
}
