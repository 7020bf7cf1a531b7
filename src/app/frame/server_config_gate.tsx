/*
 * Lets its children through once the service's rules have a value, and shows the splash or an
 * error until then. A retry reports nothing back here: its outcome arrives through the watched
 * provider.
 */
import type { ReactNode } from 'react'
import { serverConfigProvider } from '@/core/config/server_config'
import { appLanguageProvider } from '@/core/l10n/language'
import { useGoodStart } from '@/features/app_update/presentation/good_start'
import { useOperations, useWatch } from '@/platform/container/react'
import { ErrorRetry } from '../widgets/states/states'
import styles from './frame.module.css'
import { Splash } from './splash'

/** Shows the app once its language and the service's rules are known. */
export function ServerConfigGate({ children }: { children: ReactNode }) {
  // Only the first choice of a language holds the app back. A later change is busy as well, but
  // has a value.
  const choosing = useWatch(appLanguageProvider, language => language.busy && language.value === undefined)
  const isKnown = useWatch(serverConfigProvider, ({ value }) => value !== undefined)
  const error = useWatch(serverConfigProvider, ({ error, busy }) => (busy ? undefined : error))
  const { retry } = useOperations(serverConfigProvider)
  useGoodStart(error !== undefined)

  if (choosing) return <Splash />
  // This comes before the error, so a later failure does not close an app whose rules are known.
  if (isKnown) return children
  if (error === undefined) return <Splash />
  return (
    <main className={styles.centred}>
      <ErrorRetry error={error} onRetry={retry} />
    </main>
  )
}
