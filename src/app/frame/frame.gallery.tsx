import type { Gallery } from '@/gallery/gallery'
import { ConnectionBannerView } from './connection_banner'
import { Splash } from './splash'
import { UnreadableStorageView } from './storage_gate'
import { ElsewhereView } from './window_gate'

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
} satisfies Gallery
