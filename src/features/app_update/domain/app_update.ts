import type { Release } from '@/platform/worker/updates'
import { compareAppVersions } from './app_versions'
import type { TestFlightRelease } from './update_sources'

export type { Release } from '@/platform/worker/updates'

/** How this build stands to what the service asks for, and what becomes of a newer one. */
export type AppUpdate =
  | { readonly phase: 'upToDate' }
  /** An update is required, and there is none yet. */
  | { readonly phase: 'awaitingRelease' }
  /** An update is required, and nobody knows whether there is one. */
  | { readonly phase: 'checkFailed' }
  | NewerBuild
  | { readonly phase: 'testFlightAvailable'; readonly release: TestFlightRelease }
  /** `available`: the release is what the service asks for. */
  | {
      readonly phase: 'testFlightRequired'
      readonly release: TestFlightRelease
      readonly available: boolean
    }

/** A newer build, from "available" to the moment in which the app starts again. */
export type NewerBuild = {
  readonly release: Release
  /** The service refuses this build. */
  readonly required: boolean
} & (
  | { readonly phase: 'available' | 'ready' | 'needsPermission' | 'installing' | 'failed' }
  /** `progress`: from 0 to 1, once something is known. `pause`: what the download waits for. */
  | { readonly phase: 'downloading'; readonly progress?: number; readonly pause?: UpdateDownloadPause }
)

export type UpdateDownloadPause = 'network' | 'wifi' | 'retry' | 'other'

export const isNewerBuild = (update: AppUpdate | undefined): update is NewerBuild =>
  update !== undefined && 'required' in update

/** For builds that come by test distribution. */
export function testFlightUpdate(
  release: TestFlightRelease,
  installed: { version: string; build: number },
  /** The lowest version that the service takes, if it does not take this one. */
  required: string | undefined,
): AppUpdate {
  const distance = compareAppVersions(release.version, installed.version)
  const isNewer = distance > 0 || (distance === 0 && release.build > installed.build)
  if (required !== undefined) {
    const available = isNewer && compareAppVersions(release.version, required) >= 0
    return { phase: 'testFlightRequired', release, available }
  }
  return isNewer ? { phase: 'testFlightAvailable', release } : { phase: 'upToDate' }
}

/** Whether the member can't use the app before the update. */
export const isRequired = (update: AppUpdate | undefined): boolean =>
  isNewerBuild(update)
    ? update.required
    : ['awaitingRelease', 'checkFailed', 'testFlightRequired'].includes(update?.phase ?? '')
