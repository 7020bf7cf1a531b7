import { Controller, controllerProvider, provider } from '@/platform/container/container'
import { wait } from '@/platform/time/timers'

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

/** Whether this build must be replaced. The part of the app that knows of updates overrides this provider. */
export const updateRequiredProvider = provider('updateRequired', ref => ref.watch(appOutdatedProvider))

/** In milliseconds: an update that must be waits no longer for what is half made. A film may take a while. */
const longest = 120_000

class MustUpdate extends Controller<boolean> {
  readonly #halfMade = new Set<() => Promise<unknown>>()
  #isRequired = this.state

  /**
   * For what is half made, and gone with the session: `keep` puts it where its member finds it again. Returns what ends
   * that.
   */
  readonly keepBefore = (keep: () => Promise<unknown>) => {
    this.#halfMade.add(keep)
    // The next of several photos opens while the first one is being kept.
    if (this.#isRequired) keep().catch(() => {})
    return () => void this.#halfMade.delete(keep)
  }

  readonly follow = async (isRequired: boolean) => {
    this.#isRequired = isRequired
    if (isRequired)
      await Promise.race([Promise.allSettled(Array.from(this.#halfMade, keep => keep())), wait(longest)])
    this.state = this.#isRequired
  }
}

/**
 * An update comes before everything else: until then the app has no session, and so no calls, no streams and no news.
 */
export const mustUpdateProvider = controllerProvider(
  'mustUpdate',
  ref => {
    const mustUpdate = new MustUpdate(ref.read(updateRequiredProvider))
    ref.listen(updateRequiredProvider, mustUpdate.follow)
    return mustUpdate
  },
  { keepAlive: true },
)
