import type { ReactNode } from 'react'
import { late } from '@/app/widgets/late/late'
import { appOutdatedProvider } from '@/core/network/app_outdated'
import { useWatch } from '@/platform/container/react'
import { isRequired } from '../domain/app_update'
import { appUpdateProvider } from './app_update_provider'

const RequiredUpdate = late(() => import('./required_update'))

/** In place of the whole app, while the service does not speak with this build. */
export function AppUpdateGate({ children }: { children: ReactNode }) {
  // Refused is refused, also before anybody knows what there is instead.
  const isOutdated = useWatch(appOutdatedProvider)
  const isShown = useWatch(appUpdateProvider, ({ value }) => isOutdated || isRequired(value))
  return isShown ? <RequiredUpdate /> : children
}
