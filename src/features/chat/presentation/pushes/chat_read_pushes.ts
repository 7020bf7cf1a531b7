/*
 * Closes message notifications when a read mark arrives by push: the push is parsed into a
 * conversation and a message id, and clearRead holds the shown notifications against that pair.
 */
import type { PushKind } from '@/core/push/push_kind'
import type { SystemNotifications } from '@/core/push/system_notifications'
import { isReadUpTo } from '../../domain/chat_message'
import { type ChatRead, readChatRead } from '../../domain/message_push'

export const chatReadPushes = {
  kind: 'chat_read',
  inFront: 'app',
  showInBackground: (push, { notifications }) => clearRead(notifications, readChatRead(push)),
} as const satisfies PushKind

/** Removes the notifications of messages that the member has read, here or elsewhere. */
export async function clearRead(notifications: SystemNotifications, { conversationId, messageId }: ChatRead) {
  // Notifications of other conversations stay, and so do those of messages beyond the read mark.
  for (const { about, payload, close } of await notifications.shown('message'))
    if (about === conversationId && isReadUpTo(payload.messageId ?? '', messageId)) close()
}
