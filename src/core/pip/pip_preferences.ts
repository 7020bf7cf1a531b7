import { Controller, controllerProvider, type Loaded, provider } from '@/platform/container/container'
import { FileError } from '@/platform/files/database'
import { reporter } from '../errors/reporter'
import { LocalStorageUnavailable } from '../errors/user_facing_error'
import { Json } from '../json'
import { deviceStoreProvider, type LocalStore } from '../storage/local_store'

const entry = 'durable:pip'

/** Whether this phone shows calls and streams in a small window. While a change is being saved, it is busy. */
class PipPreferences extends Controller<Loaded<boolean>> {
  constructor(private readonly store: LocalStore) {
    super({ busy: true })
    void this.#load()
  }

  async setEnabled(isEnabled: boolean) {
    const { value, busy } = this.state
    if (busy || isEnabled === value) return
    this.state = { ...this.state, busy: true }
    try {
      await this.store.write(entry, { enabled: isEnabled }, { durable: true })
      this.state = { value: isEnabled, busy: false }
    } catch (error) {
      this.state = { ...this.state, busy: false }
      throw error instanceof FileError ? new LocalStorageUnavailable(error.message, { cause: error }) : error
    }
  }

  async #load() {
    const isEnabled = await this.#read().catch(error => {
      // The entry is damaged until the member chooses again.
      reporter.reportError(error, 'PiP preference not read')
      return true
    })
    this.state = { value: isEnabled, busy: false }
  }

  async #read() {
    const kept = await this.store.read(entry)
    return kept ? Json.of(kept, entry).boolean('enabled') : true
  }
}

export const pipPreferencesProvider = controllerProvider(
  'pipPreferences',
  ref => new PipPreferences(ref.read(deviceStoreProvider)),
  { keepAlive: true },
)

/** False until the preference is known: nothing gets small before. */
export const pipEnabledProvider = provider('pipEnabled', ref =>
  ref.watch(pipPreferencesProvider, ({ value }) => value === true),
)
