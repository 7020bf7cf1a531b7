/*
 * Turns chat pushes into notifications and takes them away again. A message push is parsed,
 * reduced to one line and shown with a payload of ids. When a read push comes, `clearRead` goes
 * through the notifications shown and compares the `messageId` in their payloads, so that key has
 * to stay the same in both places.
 */
import type { AppLocalizations } from '@/core/l10n/localizations'
import type { PushHandler } from '@/core/push/push_handler'
import type { SystemNotifications } from '@/core/push/system_notifications'
import { chatLocation } from '../chat_locations'
import { isReadUpTo } from '../domain/chat_message'
import { type ChatRead, type MessagePush, readChatRead, readMessagePush } from '../domain/message_push'
import { lineTexts } from './message_line'

/** The line that stands for the message. */
export function messagePushLine(l10n: AppLocalizations, { messageKind, text }: MessagePush): string {
  const t = l10n.of(lineTexts)
  // The label of a share stands in only where the text is missing, while a story reply keeps its
  // label in front of the text.
  switch (messageKind) {
    case 'storyReply':
      return `${t.storyAnswer}: ${text ?? ''}`
    case 'liveShare':
      return text ?? t.live
    case 'postShare':
      return text ?? t.post
    case 'text':
      return text ?? t.attachment
  }
}

export const messagePushes: PushHandler = {
  kind: 'message',
  async showInBackground(push, { notifications, l10n }) {
    const message = readMessagePush(push)
    const { conversationId, messageId, senderName } = message
    const recipientId = push.text('recipientId')
    await notifications.showConversation({
      conversationId,
      messageId,
      senderName,
      text: messagePushLine(l10n, message),
      payload: { kind: 'message', recipientId, conversationId, messageId },
    })
  },
  locationFor: payload => chatLocation(payload.text('conversationId')),
}

export const chatReadPushes: PushHandler = {
  kind: 'chat_read',
  showInBackground: (push, { notifications }) => clearRead(notifications, readChatRead(push)),
}

/** Removes the notifications of messages that the member has read, here or elsewhere. */
export async function clearRead(notifications: SystemNotifications, { conversationId, messageId }: ChatRead) {
  // One read mark may close several notifications, but only of its own conversation: the others
  // stay, however old their messages are.
  for (const { about, payload, close } of await notifications.shown('message'))
    if (about === conversationId && isReadUpTo(payload.messageId ?? '', messageId)) close()
}
