/*
 * Draws the title of a conversation as a button with the peer's avatar, name and a status line,
 * which opens the peer's profile. Typing is watched by conversation and presence by peer, and both
 * go down as plain values to the view that draws them. The status line prefers typing, then the
 * presence wording, then the username.
 */
import { UserAvatar } from '@/app/widgets/avatar/user_avatar'
import { useLocalizations } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import type { UserSummary } from '@/features/people/domain/user_summary'
import { useOpenProfile } from '@/features/people/presentation/open_profile'
import { VerifiedMark } from '@/features/people/presentation/verified_badge'
import type { PeerPresence } from '@/features/presence/domain/peer_presence'
import { peerPresenceProvider } from '@/features/presence/presentation/peer_presence_controller'
import { presenceClockProvider, presenceLabel } from '@/features/presence/presentation/presence_label'
import { useWatch } from '@/platform/container/react'
import type { Conversation } from '../../domain/conversation'
import styles from './chat_header.module.css'
import { peerDisplayName } from './peer_name'
import { peerTypingProvider } from './peer_typing'

const headerTexts = texts({ en: { typing: 'typing…' }, ru: { typing: 'печатает…' } })

/** With whom one talks, and whether they are there. */
export function ChatHeader({ conversation: { id, peer } }: { conversation: Conversation }) {
  const l10n = useLocalizations()
  // Without a peer there is no id to watch presence for and no profile to open, so the title is
  // only a name. The watching hooks live in PeerHeader because they can't be called conditionally
  // here.
  if (!peer) return peerDisplayName(l10n, peer)
  return <PeerHeader conversationId={id} peer={peer} />
}

function PeerHeader({ conversationId, peer }: { conversationId: string; peer: UserSummary }) {
  const isTyping = useWatch(peerTypingProvider(conversationId))
  const presence = useWatch(peerPresenceProvider(peer.id))
  return <PeerHeaderView peer={peer} isTyping={isTyping} presence={presence} />
}

interface PeerHeaderViewProps {
  peer: UserSummary
  isTyping: boolean
  presence: PeerPresence | undefined
}

/**
 * Gets typing and presence as props and watches neither itself, so it can be drawn in any state by
 * passing values.
 */
export function PeerHeaderView({ peer, isTyping, presence }: PeerHeaderViewProps) {
  const l10n = useLocalizations()
  const openProfile = useOpenProfile()
  const { username } = peer
  // The status attribute falls back to undefined, which makes React leave it out; a plain false
  // would be written as the text "false" and still match a selector that only asks for the
  // attribute.
  return (
    <button type="button" className={styles.header} onClick={() => openProfile(peer)}>
      <UserAvatar user={peer} size={36} />
      <span className={styles.text}>
        <span className={styles.name}>
          <span>{peerDisplayName(l10n, peer)}</span>
          {peer.isVerified && <VerifiedMark size={16} />}
        </span>
        <span className={styles.status} data-active={isTyping || presence?.kind === 'online' || undefined}>
          {isTyping ? (
            l10n.of(headerTexts).typing
          ) : (
            <PresenceText presence={presence} otherwise={username && `@${username}`} />
          )}
        </span>
      </span>
    </button>
  )
}

interface PresenceTextProps {
  presence: PeerPresence | undefined
  /**
   * Shown when presenceLabel gives null or undefined. It is undefined itself for a peer without a
   * username, and the line is then empty.
   */
  otherwise: string | undefined
}

function PresenceText({ presence, otherwise }: PresenceTextProps) {
  const l10n = useLocalizations()
  // Only a last-seen presence goes to the component that follows the clock. Other kinds take the
  // time of this render and are not drawn again by the clock.
  return presence?.kind === 'lastSeen' ? (
    <LastSeen presence={presence} otherwise={otherwise} />
  ) : (
    (presenceLabel(l10n, presence, new Date()) ?? otherwise)
  )
}

/** By itself, since only these words are drawn anew as time passes. */
function LastSeen({ presence, otherwise }: PresenceTextProps) {
  return presenceLabel(useLocalizations(), presence, useWatch(presenceClockProvider)) ?? otherwise
}
