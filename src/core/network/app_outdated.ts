import { Controller, controllerProvider } from '@/platform/container/container'

class AppOutdated extends Controller<boolean> {
  markOutdated() {
    this.state = true
  }

  /** The service takes it again. */
  markWelcome() {
    this.state = false
  }
}

/** True while the service refuses this version of the app. */
export const appOutdatedProvider = controllerProvider('appOutdated', () => new AppOutdated(false), {
  keepAlive: true,
})
