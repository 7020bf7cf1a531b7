/*
 * Turns a message push into a banner while the app is in front, and into a conversation
 * notification while it is not. Both ways parse the push first and take their text from lineOf, so
 * they word a message alike.
 */
import type { AppLocalizations } from '@/core/l10n/localizations'
import type { Notice, PushKind } from '@/core/push/push_kind'
import { chatLocation } from '../../chat_locations'
import { type MessagePush, readMessagePush } from '../../domain/message_push'
import { lineTexts } from '../message/message_line'

/** The line that stands for the message. */
function lineOf(l10n: AppLocalizations, { messageKind, text }: MessagePush): string {
  const t = l10n.of(lineTexts)
  // A story reply keeps its label even without text. The other kinds fall back to a label only
  // when the text is absent.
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

export const messageNotice = (push: MessagePush): Notice => ({
  icon: 'message',
  // A function of l10n, so the language is chosen when the notice is worded, not when it is built.
  words: l10n => ({ title: push.senderName, body: lineOf(l10n, push) }),
  location: chatLocation(push.conversationId),
})

export const messagePushes = {
  kind: 'message',
  inFront: 'banner',
  readNotice: push => messageNotice(readMessagePush(push)),
  async showInBackground(push, { notifications, l10n }) {
    const message = readMessagePush(push)
    const { conversationId, messageId, senderName } = message
    const recipientId = push.text('recipientId')
    await notifications.showConversation({
      conversationId,
      messageId,
      senderName,
      text: lineOf(l10n, message),
      payload: { kind: 'message', recipientId, conversationId, messageId },
    })
  },
  // Reads back the conversationId that showInBackground put into the payload.
  locationFor: payload => chatLocation(payload.text('conversationId')),
} as const satisfies PushKind
