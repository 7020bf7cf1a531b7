import { Controller, controllerProvider } from '@/platform/container/container'
import { sessionGenerationProvider } from '../auth/session'
import { pipEnabledProvider } from './pip_preferences'

/** The calls that the member has made small, by their keys: they have left their screen for the small window. */
class PipController extends Controller<readonly string[]> {
  constructor(private readonly isEnabled: boolean) {
    super([])
  }

  readonly minimise = (key: string) => {
    if (this.isEnabled && !this.state.includes(key)) this.state = [...this.state, key]
  }

  readonly expand = (key: string) => {
    if (this.state.includes(key)) this.state = this.state.filter(each => each !== key)
  }
}

/** Made anew when the member turns the small window off: then every call is back on its screen. */
export const pipControllerProvider = controllerProvider(
  'pipController',
  ref => {
    ref.watch(sessionGenerationProvider)
    return new PipController(ref.watch(pipEnabledProvider))
  },
  { keepAlive: true },
)
