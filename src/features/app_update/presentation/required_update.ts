/*
 * Holds the state of the screen for a refused build. Each check asks the service and looks for a
 * newer build at the same time; acceptance by the service lifts the refusal, otherwise the result
 * of the search becomes the state. A restart goes through the same states.
 */
import { serverConfigProvider } from '@/core/config/server_config'
import { reporter } from '@/core/errors/reporter'
import { appOutdatedProvider } from '@/core/network/app_outdated'
import { Controller, controllerProvider } from '@/platform/container/container'
import { type Updates, updatesProvider } from '@/platform/updates'

type RequiredUpdate = 'checking' | 'found' | 'awaiting' | 'failed'

interface Needs {
  readonly updates: Updates
  /** Fails as long as the service refuses this build. */
  readonly askService: () => Promise<void>
  readonly goOn: () => void
}

/** Looks for the build that the service asks for, and whether it still does. */
class RequiredUpdateController extends Controller<RequiredUpdate> {
  constructor(private readonly needs: Needs) {
    super('checking')
    void this.check()
  }

  readonly check = async () => {
    this.state = 'checking'
    const { updates, askService, goOn } = this.needs
    // Started before the search, so that both run together. Both outcomes become a boolean, which
    // keeps a rejection from going unhandled if the search throws first.
    const isWelcome = askService().then(
      () => true,
      () => false,
    )
    try {
      const isFound = await updates.find()
      // Acceptance counts for more than a build that was found, and the state then stays
      // `checking`.
      if (await isWelcome) goOn()
      else this.state = isFound ? 'found' : 'awaiting'
    } catch (error) {
      reporter.recordMessage(`newer build not found: ${error}`)
      this.state = 'failed'
    }
  }

  readonly restart = async () => {
    this.state = 'checking'
    await this.needs.updates.restart().catch(() => {
      this.state = 'failed'
    })
  }
}

export const requiredUpdateProvider = controllerProvider(
  'requiredUpdate',
  ref =>
    new RequiredUpdateController({
      updates: ref.watch(updatesProvider),
      askService: () => ref.read(serverConfigProvider.controller).refresh(),
      goOn: () => ref.read(appOutdatedProvider.controller).markWelcome(),
    }),
)
