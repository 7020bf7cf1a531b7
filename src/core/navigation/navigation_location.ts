import { Controller, controllerProvider } from '@/platform/container/container'

class NavigationLocation extends Controller<string | undefined> {
  readonly show = (path: string | undefined) => {
    this.state = path
  }
}

/** The path of the screen that is shown, without its query; unknown before the first one. The router tells it. */
export const navigationLocationProvider = controllerProvider(
  'navigationLocation',
  () => new NavigationLocation(undefined),
  { keepAlive: true },
)
