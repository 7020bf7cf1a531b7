/*
 * Turns the phase of a newer build into what a page shows: a line of text, its role for screen
 * readers, the next action and a progress bar. The functions keep no state and read the same
 * `NewerBuild`, so they agree as long as they are given the same update. The actions are handed
 * in, which leaves the controller to the caller.
 */
import { Download, type LucideIcon, RefreshCw } from 'lucide-react'
import { useTexts } from '@/core/l10n/react'
import type { NewerBuild } from '../domain/app_update'
import type { AppUpdateController } from './app_update'
import styles from './update_status.module.css'
import { updateTexts } from './update_texts'

export type UpdateActions = Pick<
  AppUpdateController,
  'checkForUpdate' | 'download' | 'install' | 'restartDownload'
>

/** What becomes of the update, in one line. */
export function useUpdateStatus(update: NewerBuild): string {
  const t = useTexts(updateTexts)
  switch (update.phase) {
    case 'available':
    case 'ready':
      return t.isOut(update.release.versionName)
    case 'downloading': {
      // A progress of 0.426 gives "43%" and 0 gives "0%"; only an unknown progress leaves the
      // percent empty.
      const percent = update.progress === undefined ? '' : `${Math.round(update.progress * 100)}%`
      return (update.pause ? t.waitingFor[update.pause] : t.downloading)(percent)
    }
    // The phases left over are themselves keys of `updateTexts`, so a phase and its text must be
    // renamed together.
    default:
      return t[update.phase]
  }
}

/** Screen readers read each new status, but not each percent of a download. */
export const roleOfStatus = ({ phase }: NewerBuild) => (phase === 'downloading' ? undefined : 'status')

/** What the member can do about it now. */
export function updateAction(
  update: NewerBuild,
  { download, install, restartDownload }: UpdateActions,
):
  | {
      label: 'update' | 'retry' | 'install' | 'restartDownload'
      icon: LucideIcon
      run: () => unknown
    }
  | undefined {
  switch (update.phase) {
    case 'available':
      return { label: 'update', icon: Download, run: download }
    case 'failed':
      return { label: 'retry', icon: RefreshCw, run: download }
    case 'ready':
      return { label: 'install', icon: Download, run: install }
    // Retrying repeats the installation here, while after a failed download it repeats the
    // download.
    case 'needsPermission':
      return { label: 'retry', icon: RefreshCw, run: install }
    case 'downloading':
      // Without a pause this is undefined, so a download that is running offers no button.
      return update.pause && { label: 'restartDownload', icon: RefreshCw, run: restartDownload }
    case 'installing':
      return undefined
  }
}

/** The bar has no value while nobody knows how long the update takes. */
export function UpdateProgress({ update, label }: { update: NewerBuild; label: string }) {
  const value = update.phase === 'downloading' ? update.progress : undefined
  // Leaving the attribute out makes the bar indeterminate. The test is against undefined, so that
  // a progress of 0 still shows as an empty bar.
  return <progress className={styles.progress} aria-label={label} {...(value !== undefined && { value })} />
}
