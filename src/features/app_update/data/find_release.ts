import { reporter } from '@/core/errors/reporter'
import type { Release, Updates } from '@/platform/worker/updates'
import type { AppUpdate } from '../domain/app_update'

interface Installed {
  readonly build: number
  /** The service refuses this build. */
  readonly required: boolean
  /** The member has asked, so no release is held back. */
  readonly isAsked: boolean
}

/** Compares the server's release with this build. Of the downloads on the phone, only that of a newer release stays. */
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
  // A release that has failed to start here is not offered again, unless the member asks or needs one.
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
