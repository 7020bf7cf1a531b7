import type { ReactNode } from 'react'
import { UserAvatar } from '@/app/widgets/avatar/user_avatar'
import { RoomVideoView, useHasBegun } from '@/app/widgets/room_video/room_video_view'
import { useLocalizations } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { UserNameSpan } from '@/features/people/presentation/user_name'
import { usePage } from '@/platform/navigation/use_page'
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
  const hasPicture = useHasBegun(large)
  const { peer, connectedAt, isAlone } = session
  const name = callPeerName(l10n, session)
  const status = callStatus(l10n, session)
  const isComingOrGoing = large !== undefined || isAlone
  return (
    <div className={styles.videos} data-bare={isBare || undefined}>
      {!hasPicture && (
        <PersonStage
          peer={peer}
          name={name}
          status={status ?? (isComingOrGoing ? undefined : t.cameraOff)}
          since={!status && isComingOrGoing ? connectedAt : undefined}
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
