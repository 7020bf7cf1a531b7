import type { ReactNode } from 'react'
import { late } from '@/app/widgets/late/late'
import { mustUpdateProvider } from '@/core/network/app_outdated'
import { useWatch } from '@/platform/container/react'

const RequiredUpdate = late(() => import('./required_update'))

/** In place of the whole app, while the service does not speak with this build. */
export function AppUpdateGate({ children }: { children: ReactNode }) {
  return useWatch(mustUpdateProvider) ? <RequiredUpdate /> : children
}
