/*
 * Starts the duties that deal with pushes and draws the banner for notifications in a React root
 * of its own, apart from the first screen.
 */
import { createRoot } from 'react-dom/client'
import { sessionUserIdProvider } from '@/core/auth/session'
import { present } from '@/core/json'
import { pendingOpeningProvider } from '@/core/navigation/pending_opening'
import { ForegroundNotificationBanner } from '@/features/notifications/presentation/foreground_notification_banner'
import { pushRegistrationProvider } from '@/features/notifications/presentation/push_registration'
import type { Scope } from '@/platform/container/container'
import { ScopeProvider } from '@/platform/container/react'
import { pushRoutingProvider } from './push_routing'
import { shadeKeeperProvider } from './shade_keeper'

const duties = [pushRegistrationProvider, pushRoutingProvider, shadeKeeperProvider]

/** Everything that announces something. The first screen doesn't wait for it, so it has a place of its own. */
export function startPushes(scope: Scope) {
  // The listeners are empty because the subscription alone is what starts these providers. Their
  // values aren't needed here.
  for (const duty of duties) scope.subscribe(duty, () => {})
  // Reads the account at the moment of the tap, so that the location is tied to whoever is signed
  // in then.
  const open = (location: string) =>
    scope
      .read(pendingOpeningProvider)
      .open(location, present({ userId: scope.read(sessionUserIdProvider), isOver: true }))
  createRoot(document.body.appendChild(document.createElement('div'))).render(
    <ScopeProvider scope={scope}>
      <ForegroundNotificationBanner onOpen={open} />
    </ScopeProvider>,
  )
}
