import { type Json, present } from '@/core/json'

const kinds = ['text', 'storyReply', 'postShare', 'liveShare'] as const

/** A message as somebody hears of it who does not look at the conversation. */
export interface MessagePush {
  readonly conversationId: string
  readonly messageId: string
  readonly messageKind: (typeof kinds)[number]
  readonly text?: string
  readonly senderId: string
  readonly senderName: string
}

export const readMessagePush = (json: Json): MessagePush =>
  present({
    conversationId: json.text('conversationId'),
    messageId: json.text('messageId'),
    messageKind: json.enum('messageKind', kinds),
    text: json.optional.text('text'),
    senderId: json.text('senderId'),
    senderName: json.text('senderName'),
  })

/** Up to where a member has read a conversation, on whichever phone. */
export interface ChatRead {
  readonly conversationId: string
  readonly messageId: string
}

export const readChatRead = (json: Json): ChatRead => ({
  conversationId: json.text('conversationId'),
  messageId: json.text('messageId'),
})
