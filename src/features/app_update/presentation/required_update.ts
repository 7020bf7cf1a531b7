import { reporter } from '@/core/errors/reporter'
import { Controller, controllerProvider } from '@/platform/container/container'
import { type Updates, updatesProvider } from '@/platform/updates'

type RequiredUpdate = 'checking' | 'found' | 'awaiting' | 'failed'

/** Looks for the build that the service asks for. */
class RequiredUpdateController extends Controller<RequiredUpdate> {
  readonly #updates: Updates

  constructor(updates: Updates) {
    super('checking')
    this.#updates = updates
    void this.check()
  }

  readonly check = async () => {
    this.state = 'checking'
    try {
      this.state = (await this.#updates.find()) ? 'found' : 'awaiting'
    } catch (error) {
      reporter.recordMessage(`newer build not found: ${error}`)
      this.state = 'failed'
    }
  }

  readonly restart = () => {
    this.state = 'checking'
    void this.#updates.restart()
  }
}

export const requiredUpdateProvider = controllerProvider(
  'requiredUpdate',
  ref => new RequiredUpdateController(ref.watch(updatesProvider)),
)
