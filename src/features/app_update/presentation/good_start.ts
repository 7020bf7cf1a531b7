import { useEffect } from 'react'
import { appBuild } from '@/core/config/app_build'
import { reporter } from '@/core/errors/reporter'
import { useWatch } from '@/platform/container/react'
import { updatesProvider } from '@/platform/worker/updates'

/**
 * Says that this build runs, once there is more to see than the splash. A build that never says so is replaced, so
 * whatever may stand in the place of the first page says it, too.
 */
export function useGoodStart(isThere: boolean) {
  const updates = useWatch(updatesProvider)
  useEffect(() => {
    if (!isThere) return
    updates.started(appBuild).then(
      version =>
        version && reporter.reportError(new Error(`${version} did not start`), 'another build in its place'),
      error => reporter.recordMessage(`start not told: ${error}`),
    )
  }, [updates, isThere])
}
