import { type Json, parseTime } from '@/core/json'

/** Whether another member is there. Who hides their activity sees nobody else's either. */
export type PeerPresence =
  | { readonly kind: 'hidden' }
  | { readonly kind: 'online' }
  | { readonly kind: 'lastSeen'; readonly at: Date | undefined }

/** Never fails: whatever cannot be understood only means that less is known. */
export function readPeerPresence({ raw }: Json): PeerPresence {
  if (raw.hidden === true) return { kind: 'hidden' }
  if (raw.online === true) return { kind: 'online' }
  return { kind: 'lastSeen', at: parseTime(raw.lastSeenAt) }
}
