import { UserAvatar } from '@/app/widgets/avatar/user_avatar'
import { useLocalizations } from '@/core/l10n/react'
import type { Gallery } from '@/gallery/gallery'
import { people } from '@/gallery/samples'
import { useWatch } from '@/platform/container/react'
import type { PeerPresence } from '../domain/peer_presence'
import { presenceClockProvider, presenceLabel } from './presence_label'

const { ilya } = people

/** As at the head of a conversation: without words for the presence, the username stands there. */
function Peer({ presence }: { presence: PeerPresence }) {
  const label = presenceLabel(useLocalizations(), presence, useWatch(presenceClockProvider))
  return (
    <div style={{ display: 'flex', alignItems: 'center', gap: 12, padding: 16 }}>
      <UserAvatar user={ilya} size={40} />
      <div>
        {ilya.displayName}
        <p style={{ color: 'var(--muted)', fontSize: 'var(--size-label)' }}>{label ?? `@${ilya.username}`}</p>
      </div>
    </div>
  )
}

const hour = 3_600_000
const seen = (hoursAgo: number) => (
  <Peer presence={{ kind: 'lastSeen', at: new Date(Date.now() - hoursAgo * hour) }} />
)

export default {
  online: <Peer presence={{ kind: 'online' }} />,
  'a moment ago': seen(0),
  'half an hour ago': seen(0.5),
  'a day ago': seen(24),
  'ten days ago': seen(240),
  hidden: <Peer presence={{ kind: 'hidden' }} />,
} satisfies Gallery
