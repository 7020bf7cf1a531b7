import { Phone } from 'lucide-react'
import { useEffect, useState } from 'react'
import { PipWindow } from '@/app/widgets/pip/pip_window'
import { RoomVideoView, useHasBegun } from '@/app/widgets/room_video/room_video_view'
import { useLocalizations } from '@/core/l10n/react'
import { openPagesProvider } from '@/core/navigation/open_pages'
import { pipControllerProvider } from '@/core/pip/pip_controller'
import { pipEnabledProvider } from '@/core/pip/pip_preferences'
import { useOperations, useWatch } from '@/platform/container/react'
import type { CallSession } from '../domain/call_session'
import { CallClock } from './call_clock'
import { callControllerProvider } from './call_controller/call_controller'
import { raiseCallScreen } from './call_pages'
import styles from './call_pip.module.css'
import { callPeerName, callStatus } from './call_status'
import { callKeyOf, isCallCoveredProvider, isCallMinimisedProvider } from './minimised_call'
import { useCallVideos } from './use_call_videos'

/** The member's call in the small window. It stays for a moment when the call is over, to say why. */
export function CallPip() {
  const l10n = useLocalizations()
  const session = useWatch(callControllerProvider)
  const call = useOperations(callControllerProvider)
  const { expand } = useOperations(pipControllerProvider)
  const isEnabled = useWatch(pipEnabledProvider)
  const isMinimised = useWatch(isCallMinimisedProvider)
  const isCoveredNow = useWatch(isCallCoveredProvider)
  // A call that was in the small window when it ended says there how it ended.
  const [isCovered, setCovered] = useState(isCoveredNow)
  if (session.phase !== 'finished' && isCovered !== isCoveredNow) setCovered(isCoveredNow)
  const openPages = useWatch(openPagesProvider)
  const { large } = useCallVideos(session)
  const key = callKeyOf(session)
  useEffect(() => {
    // When the call is over, the small window forgets its key.
    if (key) return () => expand(key)
    return undefined
  }, [key, expand])
  const isActive = session.phase === 'active'
  // A voice call has no button for the camera, here as on its screen: nobody would see the picture.
  const isFilmed = isActive && session.call.kind === 'video'
  const picture = callStatus(l10n, session) === undefined ? large : undefined
  const hasBegun = useHasBegun(picture)
  if (!isActive && !isMinimised && !isCovered) return null
  const open = () => {
    if (isMinimised) return expand(key!)
    const nav = openPages()
    if (nav) raiseCallScreen(nav)
  }
  const mayOpen = isActive || isCoveredNow
  return (
    <PipWindow
      title={callPeerName(l10n, session)}
      view={
        <div className={styles.view}>
          {!hasBegun && <SmallCall session={session} />}
          {picture && <RoomVideoView video={picture} />}
        </div>
      }
      isMinimised={isMinimised || isCovered}
      corner={isMinimised ? undefined : 'bottom'}
      open={mayOpen ? open : null}
      close={mayOpen ? call.hangUp : null}
      closeAs="end"
      video={isEnabled && isFilmed ? large : undefined}
      microphone={isActive ? { isOn: session.micOn, toggle: call.toggleMicrophone } : undefined}
      camera={isFilmed ? { isOn: session.cameraOn, toggle: call.toggleCamera } : undefined}
    />
  )
}

/** A call without a picture. */
export function SmallCall({ session }: { session: CallSession }) {
  const l10n = useLocalizations()
  const status = callStatus(l10n, session)
  return (
    <div className={styles.call}>
      <Phone size={32} aria-hidden="true" />
      <strong>{callPeerName(l10n, session)}</strong>
      <p>
        <span role="status">{status}</span>
        {!status && session.phase === 'active' && session.connectedAt && (
          <CallClock since={session.connectedAt} />
        )}
      </p>
    </div>
  )
}
