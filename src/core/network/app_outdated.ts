import { Controller, controllerProvider } from '@/platform/container/container'

class AppOutdated extends Controller<boolean> {
  markOutdated() {
    this.state = true
  }
}

/** True once the service has refused this version of the app. */
export const appOutdatedProvider = controllerProvider('appOutdated', () => new AppOutdated(false), {
  keepAlive: true,
})
