import { Controller, controllerProvider, type Loaded, provider } from '@/platform/container/container'
import { after } from '@/platform/time/timers'
import { reporter } from '../errors/reporter'
import { UserFacingError } from '../errors/user_facing_error'
import { Json, type JsonObject } from '../json'
import type { ApiClient } from '../network/api_client'
import { publicApiClientProvider } from '../network/api_clients'
import { path } from '../network/api_path'
import { shared } from '../runs'
import { deviceStoreProvider, type LocalStore } from '../storage/local_store'
import type { ConfigPart } from './config_part'

const storeKey = 'app-config'
const pauseAfterFailure = 30_000

/** The rules and limits that the service publishes. Features read their parts of it through `configPart`. */
class ServerConfigController extends Controller<Loaded<JsonObject>> {
  readonly #store: LocalStore
  readonly #api: ApiClient
  readonly #parts: readonly ConfigPart<unknown>[]
  #kept: Promise<JsonObject | undefined> | undefined
  #stopWaiting = () => {}

  constructor(store: LocalStore, api: ApiClient, parts: readonly ConfigPart<unknown>[]) {
    super({ busy: true })
    this.#store = store
    this.#api = api
    this.#parts = parts
    void this.retry()
  }

  /** Shows the kept rules at once, and the newest ones as soon as they come. */
  readonly retry = async (): Promise<void> => {
    this.#stopWaiting()
    this.state = { ...this.state, busy: true }
    this.#kept = this.#store.read(storeKey)
    try {
      // Both at the same time: on a first start there are no kept rules to wait for.
      await Promise.all([this.#showKept(), this.refresh()])
    } catch (error) {
      this.reportFailure(error)
      const value = this.state.value ?? (await this.#kept)
      if (!this.isCurrent) return
      // The app starts even with a section that cannot be read, and only lacks the screens that need it.
      this.state = { ...(value && { value }), error, busy: false }
      if (!(value && this.#readsAll(value)) && error instanceof UserFacingError)
        this.#stopWaiting = after(pauseAfterFailure, this.retry)
    }
  }

  /** Asks the service. Several calls at once share one answer. */
  readonly refresh = shared(() => this.#fetch())

  async #showKept() {
    const kept = await this.#kept
    if (kept && !this.state.value && this.#readsAll(kept)) this.state = { ...this.state, value: kept }
  }

  #readsAll(config: JsonObject) {
    return this.#parts.every(part => problemOf(config, part) === undefined)
  }

  async #fetch() {
    const newest = await this.#api.getObject(path`/app-config`, json => json.raw)
    const known = this.state.value ?? (await this.#kept)
    if (!this.isCurrent) return
    const config = this.#withGoodSections(newest, known)
    this.state = { value: config, busy: false }
    void this.#store.write(storeKey, config)
  }

  /** Where this app cannot read a section, the last good one stays: one mistake must not take a screen away. */
  #withGoodSections(newest: JsonObject, known: JsonObject = {}): JsonObject {
    const config = { ...newest }
    for (const part of this.#parts) {
      const problem = problemOf(newest, part)
      if (problem === undefined) continue
      reporter.reportError(problem, `app config "${part.key}" does not read`)
      if (problemOf(known, part) === undefined) config[part.key] = known[part.key]
    }
    return config
  }

  override dispose() {
    this.#stopWaiting()
  }
}

/** Why a section cannot be read. */
export function problemOf(config: JsonObject, part: Readable<unknown>) {
  try {
    readPart(config, part)
    return undefined
  } catch (problem) {
    return problem
  }
}

type Readable<T> = Pick<ConfigPart<T>, 'key' | 'read'>

/** A phone that has not heard of a section yet reads an empty one: whatever has a default holds. */
export const readPart = <T>(config: JsonObject, { key, read }: Readable<T>): T =>
  read(Json.of(config).optional.object(key) ?? Json.of({}, key))

/** Every part that a feature reads: a kept configuration serves at once only when all of them can be read. */
export const serverConfigPartsProvider = provider<readonly ConfigPart<unknown>[]>('serverConfigParts', () => {
  throw new Error('serverConfigPartsProvider must be overridden')
})

export const serverConfigProvider = controllerProvider(
  'serverConfig',
  ref =>
    new ServerConfigController(
      ref.read(deviceStoreProvider),
      ref.read(publicApiClientProvider),
      ref.read(serverConfigPartsProvider),
    ),
)
