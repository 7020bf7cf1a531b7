import { useEffect } from 'react'
import { appBuild } from '@/core/config/app_build'
import { reporter } from '@/core/errors/reporter'
import { useWatch } from '@/platform/container/react'
import { updatesProvider } from '@/platform/updates'

/** Says that this build runs, once its first page is there: until then, the phone may go back to the one before. */
export function useGoodStart(isThere: boolean) {
  const updates = useWatch(updatesProvider)
  useEffect(() => {
    if (!isThere) return
    updates.started(appBuild).then(
      version =>
        version && reporter.reportError(new Error(`${version} did not start`), 'back to the last build'),
      error => reporter.recordMessage(`start not told: ${error}`),
    )
  }, [updates, isThere])
}
