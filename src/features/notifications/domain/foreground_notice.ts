/*
 * Reads a push for the open app into one union, told apart by its kind. The alert fields are read
 * first, since each variant carries them, and then the kind picks the reader for the rest. A kind
 * without a case throws instead of giving a partial notice.
 */
import { FormatError, type Json } from '@/core/json'
import { type Alert, readAlert } from '@/core/push/announcements'
import { readVersion } from '@/features/chat/domain/chat_message'
import { type MessagePush, readMessagePush } from '@/features/chat/domain/message_push'
import { type LivePush, readLivePush } from '@/features/live/domain/live_push'
import { type ActivityPush, readActivityPush } from './activity_push'

/** What a banner over the open app tells. */
export type ForegroundNotice = Alert &
  (
    | { readonly kind: 'message'; readonly push: MessagePush; readonly updatedAt: string }
    | { readonly kind: 'activity'; readonly push: ActivityPush }
    | { readonly kind: 'live'; readonly push: LivePush }
  )

export function readForegroundNotice(json: Json): ForegroundNotice {
  const alert = readAlert(json)
  const kind = json.text('kind')
  switch (kind) {
    case 'message':
      return { ...alert, kind, push: readMessagePush(json), updatedAt: readVersion(json, 'messageUpdatedAt') }
    case 'activity':
    case 'subscription':
      // Both kinds become "activity" here; readActivityPush still sees the original kind in the
      // JSON and checks it against the type.
      return { ...alert, kind: 'activity', push: readActivityPush(json) }
    case 'live':
      return { ...alert, kind, push: readLivePush(json) }
    default:
      throw new FormatError('Unsupported foreground alert')
  }
}
