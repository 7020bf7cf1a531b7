import { Controller, controllerProvider, provider } from '@/platform/container/container'

class AppOutdated extends Controller<boolean> {
  markOutdated() {
    this.state = true
  }

  /** The service takes this version again. */
  markWelcome() {
    this.state = false
  }
}

/** True while the service refuses this version of the app. */
export const appOutdatedProvider = controllerProvider('appOutdated', () => new AppOutdated(false), {
  keepAlive: true,
})

/**
 * An update comes before everything else: until then the app has no session, and so no calls, no streams and no news.
 * The part of the app that knows of updates overrides this provider.
 */
export const mustUpdateProvider = provider('mustUpdate', ref => ref.watch(appOutdatedProvider))
