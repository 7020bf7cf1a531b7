import { AppUpdateGate } from '@/features/app_update/presentation/app_update_gate'
import { useGoodStart } from '@/features/app_update/presentation/good_start'
import { useWatch } from '@/platform/container/react'
import { Stack } from '@/platform/navigation/stack'
import { ConnectionBanner } from './frame/connection_banner'
import { ServerConfigGate } from './frame/server_config_gate'
import { Splash } from './frame/splash'
import { StorageGate } from './frame/storage_gate'
import { WindowGate } from './frame/window_gate'
import { routerProvider } from './router/router'
import { LayerAbovePages } from './widgets/above_pages/above_pages'
import { FeedbackBar } from './widgets/feedback/feedback_bar'
import { NameBubble } from './widgets/name_bubble/name_bubble'

/** The whole app: what surrounds every page, from the outside in, and the pages. */
export function TavoApp() {
  return (
    <>
      <ConnectionBanner>
        {/* An outdated app may not even be told its rules: the update comes before them. */}
        <AppUpdateGate>
          <ServerConfigGate>
            <WindowGate>
              <StorageGate>
                <Pages />
              </StorageGate>
            </WindowGate>
          </ServerConfigGate>
        </AppUpdateGate>
      </ConnectionBanner>
      <LayerAbovePages />
      <FeedbackBar />
      <NameBubble />
    </>
  )
}

function Pages() {
  const nav = useWatch(routerProvider)
  useGoodStart(nav !== undefined)
  if (!nav) return <Splash />
  return (
    <main style={{ display: 'contents' }}>
      <Stack nav={nav} />
    </main>
  )
}
