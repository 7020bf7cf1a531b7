/*
 * Lays out a video call: a large picture, a small one in the corner, and the controls above them.
 * useCallVideos says which stream is the large one. Until that one has begun, PersonStage shows
 * the person with a status or the running time; afterwards the top bar names them instead. The
 * cover button passes taps to the parent, which owns isBare, whereas the choice of the large
 * picture is kept by the id of the call.
 */
import { type ReactNode, useEffect, useState } from 'react'
import { UserAvatar } from '@/app/widgets/avatar/user_avatar'
import { RoomVideoView, useHasBegun } from '@/app/widgets/room_video/room_video_view'
import { useLocalizations } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { UserNameSpan } from '@/features/people/presentation/user_name'
import { usePage } from '@/platform/navigation/use_page'
import { after } from '@/platform/time/timers'
import type { CallActive } from '../domain/call_session'
import { CallClock } from './call_clock'
import { PersonStage } from './call_stage'
import { callPeerName, callStatus } from './call_status'
import styles from './call_video_stage.module.css'
import { useCallVideos } from './use_call_videos'

const videoTexts = texts({
  en: {
    cameraOff: 'Camera off',
    showOwn: 'Show my camera full screen',
    showOther: "Show the other person's camera full screen",
    controls: 'Call controls',
  },
  ru: {
    cameraOff: 'Камера выключена',
    showOwn: 'Показать свою камеру на весь экран',
    showOther: 'Показать камеру собеседника на весь экран',
    controls: 'Кнопки звонка',
  },
})

/** In milliseconds: who has just come, or turned their camera on, is seen a moment later. */
const patience = 2_000

interface CallVideoStageProps {
  session: CallActive
  minimise: ReactNode
  /** Shows the large picture alone. */
  isBare: boolean
  toggleControls: () => void
}

/** One picture fills the screen, and the other one lies in its corner. */
export function CallVideoStage({ session, minimise, isBare, toggleControls }: CallVideoStageProps) {
  const l10n = useLocalizations()
  const t = l10n.of(videoTexts)
  const { page } = usePage()
  const { local, remote, isOwnLarge, large, swap } = useCallVideos(session)
  // Asked of the large picture only: a small one that already plays does not remove PersonStage.
  const hasPicture = useHasBegun(large)
  const { peer, connectedAt, isAlone } = session
  const name = callPeerName(l10n, session)
  const status = callStatus(l10n, session)
  // The camera counts as off when there is no status to show, no large picture and somebody else
  // in the call, and only once that has lasted. Until then the running time is shown, so a short
  // gap between two pictures does not flash the text.
  const isOff = useLasting(!(status || large || isAlone))
  // Both pictures have keys of their own and stay mounted when they are swapped: only data-small
  // moves from one to the other. If the member's own picture is large and the other one has none,
  // an avatar takes the corner.
  return (
    <div className={styles.videos} data-bare={isBare || undefined}>
      {!hasPicture && (
        <PersonStage
          peer={peer}
          name={name}
          status={status ?? (isOff ? t.cameraOff : undefined)}
          since={status || isOff ? undefined : connectedAt}
        />
      )}
      {remote && (
        <div key="remote" className={styles.picture} data-small={isOwnLarge || undefined}>
          <RoomVideoView video={remote} />
        </div>
      )}
      {local && (
        <div key="local" className={styles.picture} data-small={!isOwnLarge || undefined}>
          <RoomVideoView video={local} />
        </div>
      )}
      {isOwnLarge && !remote && (
        <div className={styles.picture} data-small>
          <UserAvatar user={peer ?? { displayName: '' }} size={48} />
        </div>
      )}
      <button
        type="button"
        className={styles.cover}
        aria-label={t.controls}
        aria-expanded={!isBare}
        onClick={toggleControls}
      />
      {!isBare && (
        <div className={styles.top}>
          {minimise}
          {hasPicture && (
            <div className={styles.who}>
              <h1 id={page.titleId}>{peer ? <UserNameSpan user={peer} badgeSize={18} /> : name}</h1>
              <p>
                <span role="status">{status}</span>
                {!status && connectedAt && <CallClock since={connectedAt} />}
              </p>
            </div>
          )}
          {local && (
            <button
              type="button"
              className={styles.swap}
              aria-label={isOwnLarge ? t.showOther : t.showOwn}
              onClick={swap}
            />
          )}
        </div>
      )}
    </div>
  )
}

/** Whether it has been so for a while. */
function useLasting(isSo: boolean) {
  const [lasts, setLasts] = useState(false)
  useEffect(() => {
    // Nothing is timed while the condition is false, and there is nothing to clean up.
    if (!isSo) return undefined
    const cancel = after(patience, () => setLasts(true))
    // Runs when isSo changes or the component goes. A gap of 1,500 ms cancels the timer before its
    // 2,000 ms are over, and the reset makes the next spell wait its full time again.
    return () => {
      cancel()
      setLasts(false)
    }
  }, [isSo])
  // When isSo turns false, lasts is still true for that render, as the cleanup comes after it.
  // Checking both gives the right answer at once.
  return isSo && lasts
}
