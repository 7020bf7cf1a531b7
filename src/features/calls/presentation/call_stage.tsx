/*
 * Lays out the person at the other end of a call, for when there is no picture of them. CallStage
 * turns the session into plain props, and PersonStage draws these without knowing about sessions.
 * The clock gets its start only while the line is connected, which is also when the status text is
 * undefined, so a reconnecting call shows words in place of the clock.
 */
import { UserAvatar } from '@/app/widgets/avatar/user_avatar'
import { useLocalizations } from '@/core/l10n/react'
import type { UserSummary } from '@/features/people/domain/user_summary'
import { UserNameSpan } from '@/features/people/presentation/user_name'
import { usePage } from '@/platform/navigation/use_page'
import type { CallSession } from '../domain/call_session'
import { CallClock } from './call_clock'
import styles from './call_stage.module.css'
import { callPeerName, callStatus } from './call_status'

export function CallStage({ session }: { session: CallSession }) {
  const l10n = useLocalizations()
  return (
    <PersonStage
      peer={session.phase === 'idle' ? undefined : session.peer}
      name={callPeerName(l10n, session)}
      status={callStatus(l10n, session)}
      since={session.phase === 'active' && session.line === 'connected' ? session.connectedAt : undefined}
      isRinging={['dialing', 'incoming'].includes(session.phase)}
    />
  )
}

interface PersonStageProps {
  peer: UserSummary | undefined
  /** Shown where there is no peer. */
  name: string
  /**
   * When undefined, its element stays on the page empty, ready to announce the next status.
   */
  status: string | undefined
  /** When both began to talk. */
  since?: Date | undefined
  /**
   * False is passed on as undefined, since React would write data-rings="false" and the attribute
   * would still be there.
   */
  isRinging?: boolean
}

/** Whom one talks to, where no picture of them comes. */
export function PersonStage({ peer, name, status, since, isRinging }: PersonStageProps) {
  const { page } = usePage()
  return (
    <div className={styles.stage}>
      <div className={styles.person}>
        <div className={styles.face} data-rings={isRinging || undefined}>
          <UserAvatar user={peer ?? { displayName: '' }} size={128} />
        </div>
        <h1 id={page.titleId}>{peer ? <UserNameSpan user={peer} badgeSize={20} /> : name}</h1>
        <p>
          <span role="status">{status}</span>
          {since && <CallClock since={since} />}
        </p>
      </div>
    </div>
  )
}
