/*
 * Holds the member's choice of language and keeps it in the device store. The controller starts
 * busy and without a value, reads the kept choice once, and falls back to “system” if there is
 * none or it cannot be read. A later choice changes the state first and is stored after.
 */
import { Controller, controllerProvider, type Loaded } from '@/platform/container/container'
import { reporter } from '../errors/reporter'
import { Json } from '../json'
import { deviceStoreProvider, type LocalStore } from '../storage/local_store'
import type { LocaleName } from './texts'

/** What the member chose: a language, or the phone's own. */
export type AppLanguage = 'system' | LocaleName

/**
 * Kept values are checked against this list, so a new language has to be added here too; the
 * compiler does not notice one left out.
 */
const languages: readonly AppLanguage[] = ['system', 'ru', 'en']
const storeKey = 'language'

class LanguageController extends Controller<Loaded<AppLanguage>> {
  /** Settles when the kept choice is known. */
  readonly restored: Promise<void>
  readonly #store: LocalStore

  constructor(store: LocalStore) {
    super({ busy: true })
    this.#store = store
    this.restored = this.#restore()
  }

  async select(language: AppLanguage): Promise<void> {
    // Set before the write, so that the app switches at once. It also ends busy, which the restore
    // looks at.
    this.state = { value: language, busy: false }
    await this.#store.write(storeKey, { language })
  }

  async #restore() {
    const kept = await this.#readKept().catch(error => {
      // The phone's languages serve as well, and the next choice mends the entry.
      reporter.reportError(error, 'language choice not read')
      return undefined
    })
    // A choice made while the file was still being read has ended busy already and must not be
    // overwritten by the older one.
    if (this.state.busy) this.state = { value: kept ?? 'system', busy: false }
  }

  async #readKept(): Promise<AppLanguage | undefined> {
    const kept = await this.#store.read(storeKey)
    return (
      kept && Json.of(kept).value('language', 'a language', value => languages.find(known => known === value))
    )
  }
}

export const appLanguageProvider = controllerProvider(
  'appLanguage',
  ref => new LanguageController(ref.read(deviceStoreProvider)),
  { keepAlive: true },
)
