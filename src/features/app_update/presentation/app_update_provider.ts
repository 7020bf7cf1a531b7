/*
 * Builds the update controller and hands it the ways to look, ask, restart and report as
 * functions. `look` turns the open roads, the outdated flag and the update sources into one
 * AppUpdate. A check is started at creation and on changes of the flag or the sources. A return to
 * the foreground resumes the controller and, when TestFlight is the sole road, also refreshes the
 * server config.
 */
import { appBuild, appVersion } from '@/core/config/app_build'
import { serverConfigProvider } from '@/core/config/server_config'
import { reporter } from '@/core/errors/reporter'
import { userActionsProvider } from '@/core/errors/user_actions'
import { localizationsProvider } from '@/core/l10n/localizations'
import { appForegroundProvider } from '@/core/lifecycle/app_foreground'
import { openPagesProvider } from '@/core/navigation/open_pages'
import { appOutdatedProvider } from '@/core/network/app_outdated'
import { controllerProvider, provider, type Ref } from '@/platform/container/container'
import { fetchProvider, fetchTransport } from '@/platform/http/fetch_transport'
import { isTyping } from '@/platform/screen/keyboard'
import { quietMoment } from '@/platform/time/quiet_moment'
import { updatesProvider } from '@/platform/worker/updates'
import { findRelease } from '../data/find_release'
import { fetchRelease } from '../data/release_manifest'
import { type AppUpdate, isRequired, type Release, testFlightUpdate } from '../domain/app_update'
import { compareAppVersions } from '../domain/app_versions'
import { updateSourcesProvider } from '../domain/update_sources'
import { AppUpdateController } from './app_update'

/** In milliseconds: after such a silence, the server of the releases counts as gone. */
const patience = 15_000

/** The ways in which this build can get a newer one. */
export const updateRoadsProvider = provider('updateRoads', () => ({
  /** From the app's own server. Not during development, where the code is replaced all the time. */
  self: import.meta.env.PROD,
  testFlight: false,
}))

export const appUpdateProvider = controllerProvider(
  'appUpdate',
  ref => {
    const updates = ref.watch(updatesProvider)
    const roads = ref.watch(updateRoadsProvider)
    const config = ref.read(serverConfigProvider.controller)

    // With no road open the answer is `upToDate`, even for an outdated build. The app's own server
    // wins when both roads are open, because its branch returns first.
    const look = async (isAsked: boolean): Promise<AppUpdate> => {
      if (!roads.self && !roads.testFlight) return { phase: 'upToDate' }
      const isOutdated = ref.read(appOutdatedProvider)
      // `sources` is undefined just when the build is outdated and the own road is open. Both
      // `sources!` rely on that: the outdated flag short-circuits the version comparison, and the
      // own road returns before `minVersion` is taken out.
      const sources = isOutdated && roads.self ? undefined : ref.read(updateSourcesProvider)
      const required = isOutdated || compareAppVersions(appVersion, sources!.minVersion) < 0
      if (roads.self)
        return findRelease(() => newestRelease(ref), updates, { build: appBuild, required, isAsked })
      const { testFlight, minVersion } = sources!
      return testFlightUpdate(
        testFlight,
        { version: appVersion, build: appBuild },
        required ? minVersion : undefined,
      )
    }

    const controller = new AppUpdateController({
      updates,
      look,
      isForeground: () => ref.read(appForegroundProvider),
      isTyping,
      fetchRelease: () => newestRelease(ref),
      // `markWelcome` runs after a refresh that succeeded. A failure is swallowed when the own
      // road is open and thrown on to the controller otherwise.
      async refreshRules() {
        try {
          await config.refresh()
          ref.read(appOutdatedProvider.controller).markWelcome()
        } catch (error) {
          if (!roads.self) throw error
        }
      },
      async mayRestart(...update) {
        // With no open pages to lose, the restart goes ahead unasked, and the module with the
        // question isn't loaded.
        if (!ref.read(openPagesProvider)()) return true
        const { askToRestart } = await import('./update_question')
        return askToRestart(ref, ...update)
      },
      tell: failure =>
        void ref.read(userActionsProvider).showFeedback(failure.text(ref.read(localizationsProvider))),
    })

    // Without readable sources the check is left out; the listener on them calls again when they
    // change. An outdated build needs neither the sources nor the quiet moment.
    const check = async () => {
      const isOutdated = ref.read(appOutdatedProvider)
      if (!isOutdated && !ref.read(updateSourcesProvider.ifReadable)) return
      // Not at once: the start belongs to what the member came for.
      if (!isOutdated) await quietMoment()
      // The wait may outlast this controller, so the ref is asked again before the check begins.
      if (ref.isCurrent) await controller.check()
    }
    ref.listen(appOutdatedProvider, check)
    ref.listen(updateSourcesProvider.ifReadable, check)
    ref.listen(appForegroundProvider, isForeground => {
      if (!isForeground) return
      controller.resume()
      if (!roads.self && roads.testFlight)
        config
          .refresh()
          .catch(error => reporter.recordMessage(`iOS release metadata not refreshed: ${error}`))
    })
    void check()
    return controller
  },
  { keepAlive: true },
)

/** Whether the service refuses this build, also when it isn't known yet whether there is a newer one. */
export const isUpdateRequired = (ref: Ref) =>
  ref.watch(appOutdatedProvider) || ref.watch(appUpdateProvider, ({ value }) => isRequired(value))

function newestRelease(ref: Ref): Promise<Release> {
  const send = fetchTransport(ref.read(fetchProvider), patience)
  return fetchRelease(send, ref.read(updatesProvider).ownManifest)
}
