import { RequiredUpdateView } from '@/features/app_update/presentation/update_gate'
import type { Gallery } from '@/gallery/gallery'
import { ConnectionBannerView } from './connection_banner'
import { Splash } from './splash'
import { UnreadableStorageView } from './storage_gate'
import { ElsewhereView } from './window_gate'

const update = (state: 'checking' | 'found' | 'awaiting' | 'failed') => (
  <div style={{ height: 640 }}>
    <RequiredUpdateView state={state} check={() => {}} restart={() => {}} />
  </div>
)

export default {
  splash: (
    <div style={{ height: 640 }}>
      <Splash />
    </div>
  ),
  connecting: (
    <ConnectionBannerView connecting>
      <p>The app</p>
    </ConnectionBannerView>
  ),
  'storage refused': (
    <div style={{ height: 640 }}>
      <UnreadableStorageView isBusy={false} retry={() => {}} />
    </div>
  ),
  'open elsewhere': (
    <div style={{ height: 640 }}>
      <ElsewhereView useHere={() => {}} />
    </div>
  ),
  'outdated, looking': update('checking'),
  'outdated, found': update('found'),
  'outdated, not there yet': update('awaiting'),
  'outdated, no answer': update('failed'),
} satisfies Gallery
