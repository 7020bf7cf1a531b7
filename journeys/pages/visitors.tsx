// Runs in a page of the app's address: the visitors of the member who is signed in, as the app draws them.
import { createRoot } from 'react-dom/client'
import { serverConfigParts } from '@/app/server_config_parts'
import { appConfigProvider } from '@/core/config/app_config'
import { serverConfigPartsProvider } from '@/core/config/server_config'
import { ProfileVisitorsStrip } from '@/features/profile/presentation/visitors/profile_visitors_strip'
import { Phone } from '@/gallery/phone'
import { createScope, override } from '@/platform/container/container'
import { ScopeProvider } from '@/platform/container/react'

const scope = createScope({
  overrides: [
    override(appConfigProvider, () => ({ apiBase: location.origin })),
    override(serverConfigPartsProvider, () => serverConfigParts),
  ],
})
createRoot(document.body.appendChild(document.createElement('main'))).render(
  <ScopeProvider scope={scope}>
    <Phone>
      <ProfileVisitorsStrip />
    </Phone>
  </ScopeProvider>,
)
