import { isJsonObject, Json, type JsonObject, type Reader } from '../json'
import type { LocalStore } from './local_store'

/**
 * Answers of the service that a screen shows before the network has spoken. Only the build that kept an answer
 * gets it back, so that no version has to read records of an older form.
 */
export class KeptAnswers {
  readonly #store: LocalStore
  readonly #build: string

  constructor(store: LocalStore, build: string) {
    this.#store = store
    this.#build = build
  }

  keep(key: string, answer: JsonObject): Promise<void> {
    return this.#store.write(key, { build: this.#build, answer })
  }

  async read<T>(key: string, read: Reader<T>): Promise<T | undefined> {
    const kept = await this.#store.read(key)
    return kept?.build === this.#build && isJsonObject(kept.answer) ? read(Json.of(kept.answer)) : undefined
  }

  forget(key: string): Promise<void> {
    return this.#store.remove(key)
  }
}
