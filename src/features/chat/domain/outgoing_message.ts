import { type Json, type JsonObject, present } from '@/core/json'
import type { Parcel } from '@/core/outbox/parcel'
import { type PackedMedia, readPackedMedia } from '@/features/media/domain/packed_media'
import { type ChatGif, chatGifs, wireIdOf } from './chat_gif'
import type { ChatMessage } from './chat_message'

export interface MessageContent {
  readonly conversationId: string
  readonly text?: string
  readonly gif?: ChatGif
  readonly postId?: string
  readonly liveId?: string
  readonly replyToId?: string
  /** 'picked': as the member has chosen it. Otherwise its files are ready to be sent. */
  readonly photo?: 'picked' | PackedMedia
  /** The id of the photo, once the service has it. */
  readonly photoId?: string
}

/** What a member has sent, until the service has it. */
export type OutgoingMessage = Parcel<MessageContent>

/** Messages of one conversation, and what is done to them, arrive in the order of the taps. */
export const lineOf = ({ conversationId }: Pick<MessageContent, 'conversationId'>) => `chat ${conversationId}`

export const readMessageContent = (json: Json): MessageContent =>
  present({
    conversationId: json.text('conversationId'),
    text: json.optional.text('text'),
    gif: json.optional.enum('gifId', chatGifs),
    postId: json.optional.text('postId'),
    liveId: json.optional.text('liveId'),
    replyToId: json.optional.text('replyToId'),
    photo: json.raw.photo === 'picked' ? ('picked' as const) : json.optional.object('photo', readPackedMedia),
    photoId: json.optional.text('photoId'),
  })

export const writeMessageContent = ({ gif, photo, ...rest }: MessageContent): JsonObject =>
  present({ ...rest, gifId: gif && wireIdOf(gif), photo })

/** A message as the conversation shows it while it waits to be sent. */
export const waitingMessage = (message: OutgoingMessage, senderId: string): ChatMessage => {
  const { id, sentAt: createdAt, content, failure } = message
  const { conversationId, text, gif, postId, liveId, replyToId, photo } = content
  return present({
    id,
    conversationId,
    senderId,
    clientMessageId: id,
    createdAt,
    kind: postId ? ('postShare' as const) : liveId ? ('liveShare' as const) : ('text' as const),
    text: text ?? (photo && '📷'),
    gif,
    postId,
    replyToId,
    status: failure ? ('failed' as const) : ('sending' as const),
    failure,
  })
}
