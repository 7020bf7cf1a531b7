import { reporter } from '@/core/errors/reporter'
import type { Release, Updates } from '@/platform/worker/updates'
import type { AppUpdate } from '../domain/app_update'

interface Installed {
  readonly build: number
  /** The service refuses this build. */
  readonly required: boolean
  /** The member wants to know, and no release is held back. */
  readonly isAsked: boolean
}

/** What the server gives out, against what runs here. Of started copies, only that of the newest release stays. */
export async function findRelease(
  fetchRelease: () => Promise<Release>,
  updates: Updates,
  { build, required, isAsked }: Installed,
): Promise<AppUpdate> {
  let release: Release
  try {
    release = await fetchRelease()
  } catch (error) {
    if (!required) throw error
    reporter.recordMessage(`newer build not found: ${error}`)
    return { phase: 'checkFailed' }
  }
  // Nobody is led into the same fault twice, unless they ask for it or have no other way.
  const isHeldBack = !required && !isAsked && (await updates.hasFailed(release))
  const isNewer = release.versionCode > build && !isHeldBack
  const isCopied = await keepOnly(isNewer ? release : undefined, updates).catch(error => {
    reporter.reportError(error, 'update downloads not looked at')
    return false
  })
  if (isNewer) return { phase: isCopied ? 'downloading' : 'available', release, required }
  return { phase: required ? 'awaitingRelease' : 'upToDate' }
}

async function keepOnly(release: Release | undefined, updates: Updates) {
  const copies = await updates.copies()
  const others = copies.filter(({ sha256 }) => sha256 !== release?.sha256)
  await Promise.all(others.map(updates.drop))
  return others.length < copies.length
}
