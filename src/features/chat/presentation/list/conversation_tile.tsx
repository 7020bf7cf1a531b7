/*
 * Draws one conversation as a button that opens it. What depends on the member or on the limits
 * comes in as properties, so the tile itself needs only the language and the navigation. A
 * conversation may lack its peer or its last message: the name then falls back to a general text,
 * and the line and the day are left out.
 */
import { UserAvatar } from '@/app/widgets/avatar/user_avatar'
import { useLocalizations } from '@/core/l10n/react'
import { VerifiedMark } from '@/features/people/presentation/verified_badge'
import { usePage } from '@/platform/navigation/use_page'
import { chatLocation } from '../../chat_locations'
import type { Conversation } from '../../domain/conversation'
import { peerDisplayName } from '../conversation/peer_name'
import { messageLine } from '../message/message_line'
import { badgeCountText } from './badge_count'
import styles from './conversation_tile.module.css'

interface ConversationTileProps {
  conversation: Conversation
  myId: string | undefined
  /**
   * Undefined means no cap. With a cap of 100, 99 unread messages show as "99", and 100 or more as
   * "99+".
   */
  unreadCap: number | undefined
}

export function ConversationTile({ conversation, myId, unreadCap }: ConversationTileProps) {
  const l10n = useLocalizations()
  const { nav } = usePage()
  const { id, peer, lastMessage, unreadCount } = conversation
  // Also given to the avatar where there is no peer, so that both go by the same name.
  const name = peerDisplayName(l10n, peer)
  return (
    <button type="button" className={styles.tile} onClick={() => void nav.push(chatLocation(id))}>
      <UserAvatar user={peer ?? { displayName: name }} size={48} />
      <span className={styles.text}>
        <span className={styles.name}>
          <b>{name}</b>
          {peer?.isVerified && <VerifiedMark size={16} />}
        </span>
        {lastMessage && <span className={styles.line}>{messageLine(l10n, lastMessage, myId)}</span>}
      </span>
      <span className={styles.side}>
        {lastMessage && <time>{l10n.formatRelativeDay(lastMessage.createdAt)}</time>}
        {unreadCount > 0 && <span className={styles.badge}>{badgeCountText(unreadCount, unreadCap)}</span>}
      </span>
    </button>
  )
}
