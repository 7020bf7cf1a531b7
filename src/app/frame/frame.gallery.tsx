/*
 * Samples of what the frame shows when the app itself can't be shown, or only in part. The views
 * get fixed props and handlers that do nothing, while the broken samples really throw inside a
 * `Phone`, once for each kind of page.
 */
import { type ReactNode, useEffect } from 'react'
import type { Gallery } from '@/gallery/gallery'
import { Phone } from '@/gallery/phone'
import type { PageKind } from '@/platform/navigation/page'
import { usePage } from '@/platform/navigation/use_page'
import { ConnectionBannerView } from './connection_banner'
import { Splash } from './splash'
import { UnreadableStorageView } from './storage_gate'
import { ElsewhereView } from './window_gate'

/**
 * The return type is written out because a function that only throws is inferred to return `void`,
 * which JSX does not take for a component.
 */
function Broken(): ReactNode {
  throw new Error('x is undefined')
}

/** Opens something that breaks. */
function Opener({ kind }: { kind: PageKind }) {
  const { nav } = usePage()
  // Opening a page is a side effect and must wait until drawing is over. `void` drops the result,
  // which React would otherwise take for a clean-up function.
  useEffect(() => void nav.open(kind, () => <Broken />), [nav, kind])
  return <p>The page below</p>
}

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
  'open and busy elsewhere': (
    <div style={{ height: 640 }}>
      <ElsewhereView useHere={() => {}} isUnfinished />
    </div>
  ),
  'broken page': (
    <Phone height={320}>
      <Broken />
    </Phone>
  ),
  'broken sheet': (
    <Phone height={320}>
      <Opener kind="sheet" />
    </Phone>
  ),
  'broken dialog': (
    <Phone height={320}>
      <Opener kind="popup" />
    </Phone>
  ),
} satisfies Gallery
