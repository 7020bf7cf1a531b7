/*
 * Keeps a short list of past search visits in the controller's state and in the local store. The
 * constructor starts the load, and each change takes a turn under the same key as that load, so it
 * builds on what was read or on what the change before it left. A change is written first and only
 * then becomes the state.
 */
import { LocalStorageUnavailable } from '@/core/errors/user_facing_error'
import { FormatError, Json, type JsonObject } from '@/core/json'
import { localStoreProvider } from '@/core/storage/account_stores'
import type { LocalStore } from '@/core/storage/local_store'
import { Controller, controllerProvider, type Loaded } from '@/platform/container/container'
import { FileError } from '@/platform/files/database'
import { Turns } from '@/platform/time/turns'
import { keyOfVisit, readSearchVisit, type SearchVisit, writeSearchVisit } from '../domain/search_visit'

const entry = 'durable:search-history'
const version = 1
const most = 20

type Visits = readonly SearchVisit[]

/**
 * What the member searched for and opened, newest first. What cannot be read stays as it is stored: then every change
 * fails, too.
 */
export class SearchHistory extends Controller<Loaded<Visits>> {
  readonly #turns = new Turns()

  constructor(private readonly store: LocalStore) {
    super({ busy: true })
    void this.#turns.take(entry, () => this.#load())
  }

  record(visit: SearchVisit) {
    // Filtering by key first means a repeated visit moves to the front instead of appearing twice.
    // With 20 visits held, a new one makes 21 and the slice drops the oldest.
    return this.#change(visits => [visit, ...without(visits, keyOfVisit(visit))].slice(0, most))
  }

  /** Removes a visit by its key. */
  remove(key: string) {
    return this.#change(visits => without(visits, key))
  }

  clear() {
    return this.#change(() => [])
  }

  async #load() {
    try {
      const stored = await this.store.read(entry)
      this.state = { value: stored ? readVisits(stored) : [], busy: false }
    } catch (error) {
      this.reportFailure(error)
      this.state = { error, busy: false }
    }
  }

  #change(change: (visits: Visits) => Visits): Promise<void> {
    return this.#turns.take(entry, async () => {
      // After a failed load there is no value, so the load's error is thrown again and nothing
      // overwrites the stored entry. An empty history is an empty array, which is truthy, and
      // passes.
      if (!this.state.value) throw this.state.error
      const value = change(this.state.value)
      // If the write fails, the line below is not reached: the state keeps the old list and the
      // caller gets the error.
      await this.#store(value)
      this.state = { value, busy: false }
    })
  }

  async #store(visits: Visits) {
    try {
      await this.store.write(entry, { version, items: visits.map(writeSearchVisit) }, { durable: true })
    } catch (error) {
      throw error instanceof FileError ? new LocalStorageUnavailable(error.message, { cause: error }) : error
    }
  }
}

const without = (visits: Visits, key: string) => visits.filter(each => keyOfVisit(each) !== key)

function readVisits(stored: JsonObject): Visits {
  const json = Json.of(stored)
  if (json.integer('version') !== version) throw new FormatError('Unknown search history version')
  const visits = json.wholeList('items', readSearchVisit)
  // Changes that go through record never store more than 20, so a longer list is refused like any
  // other malformed entry.
  if (visits.length > most) throw new FormatError('Search history exceeds its bound')
  return visits
}

export const searchHistoryProvider = controllerProvider(
  'searchHistory',
  ref => new SearchHistory(ref.watch(localStoreProvider)),
  { keepAlive: true },
)
