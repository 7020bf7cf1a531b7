/*
 * Draws one row of the call history: the other person, the direction and title of the call, its
 * day, its length and a button to call back. The row keeps no state of its own. It works out from
 * myId who the other one is and whether the call went out, and hands the latter to the helpers
 * that word and mark the call. A tap on the name opens the profile, while calling back is left to
 * the parent.
 */
import { Phone, Timer, Video } from 'lucide-react'
import { UserAvatar } from '@/app/widgets/avatar/user_avatar'
import { IconButton } from '@/app/widgets/button/icon_button'
import { useLocalizations } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { formatMinutesSeconds } from '@/core/l10n/time_formats'
import type { UserSummary } from '@/features/people/domain/user_summary'
import { useOpenProfile } from '@/features/people/presentation/open_profile'
import { VerifiedMark } from '@/features/people/presentation/verified_badge'
import { type CallInfo, peerOf } from '../domain/call_info'
import { type CallKind, callRecordTitle, isMissedCall } from '../domain/call_record'
import { CallDirection } from './call_direction'
import { peerTexts } from './call_status'
import styles from './call_tile.module.css'

const tileTexts = texts({
  en: { audio: 'Call', video: 'Video call' },
  ru: { audio: 'Позвонить', video: 'Видеозвонок' },
})

interface CallTileProps {
  call: CallInfo
  myId: string
  callBack: (peer: UserSummary, kind: CallKind) => unknown
}

/** A call of the past. */
export function CallTile({ call, myId, callBack }: CallTileProps) {
  const l10n = useLocalizations()
  const t = l10n.of(tileTexts)
  const openProfile = useOpenProfile()
  const { kind, status, caller, createdAt, answeredAt, endedAt } = call
  const peer = peerOf(call, myId)
  // A call without a caller counts as incoming, since undefined does not equal myId.
  const isOutgoing = caller?.id === myId
  // Without a peer, this text stands in for the name, and both the link to the profile and the
  // button to call back are left out, as they need somebody to act on.
  const name = peer?.displayName ?? l10n.of(peerTexts).unavailable
  // React writes a data attribute even for false, so undefined is what keeps data-missed off the
  // element. The length shows only for a call that was both answered and ended: from 12:00:00 to
  // 12:01:05, the formatter gets 65,000 ms.
  return (
    <div className={styles.tile} data-missed={isMissedCall(call, isOutgoing) || undefined}>
      <UserAvatar user={peer ?? { displayName: '' }} size={44} />
      <div className={styles.text}>
        <div className={styles.name}>
          {peer ? (
            <button type="button" onClick={() => openProfile(peer)}>
              {name}
            </button>
          ) : (
            <span>{name}</span>
          )}
          {peer?.isVerified && <VerifiedMark size={16} />}
        </div>
        <p>
          <CallDirection status={status} isOutgoing={isOutgoing} />
          <span>{callRecordTitle(l10n, call, isOutgoing)}</span>
        </p>
      </div>
      <div className={styles.when}>
        <time>{l10n.formatRelativeDay(createdAt)}</time>
        {answeredAt && endedAt && (
          <span>
            <Timer size={12} aria-hidden="true" />
            {formatMinutesSeconds(endedAt.getTime() - answeredAt.getTime())}
          </span>
        )}
      </div>
      {peer && (
        <IconButton
          label={t[kind]}
          icon={kind === 'video' ? Video : Phone}
          onClick={() => callBack(peer, kind)}
        />
      )}
    </div>
  )
}
