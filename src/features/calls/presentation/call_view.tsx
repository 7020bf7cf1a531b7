/*
 * Chooses the screen for the phase of a call: an active video call gets the stage with pictures,
 * and everything else the plain one. It holds which video call has its controls hidden, and keeps
 * the screen on until the call is over.
 */
import { type ReactNode, useState } from 'react'
import { KeepScreenOn } from '@/app/widgets/keep_screen_on/keep_screen_on'
import type { CallSession } from '../domain/call_session'
import { CallControls, type CallOperations } from './call_controls'
import { CallStage } from './call_stage'
import { CallVideoStage } from './call_video_stage'
import styles from './call_view.module.css'

interface CallViewProps {
  session: CallSession
  call: CallOperations
  /** The button that makes it small. */
  minimise?: ReactNode
}

/** The member's call, on the whole screen. */
export function CallView({ session, call, minimise }: CallViewProps) {
  // An id rather than a flag: if call A was bare and call B follows in the same view, the ids
  // differ and B starts with its controls.
  const [bareCall, setBareCall] = useState<string>()
  const isOver = session.phase === 'idle' || session.phase === 'finished'
  const video = session.phase === 'active' && session.call.kind === 'video' ? session : undefined
  // Audio calls and other phases are never bare, so their controls stay.
  const isBare = video !== undefined && video.call.id === bareCall
  return (
    <div className={styles.call} data-video={video && true}>
      {!isOver && <KeepScreenOn />}
      {video ? (
        <CallVideoStage
          session={video}
          minimise={minimise}
          isBare={isBare}
          toggleControls={() => setBareCall(isBare ? undefined : video.call.id)}
        />
      ) : (
        <CallStage session={session} />
      )}
      {session.phase === 'active' && !video && <div className={styles.top}>{minimise}</div>}
      {!isBare && <CallControls session={session} call={call} />}
    </div>
  )
}
