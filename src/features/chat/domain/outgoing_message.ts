import { type Json, type JsonObject, present } from '@/core/json'
import { ApiException } from '@/core/network/api_exception'
import type { PreparedMedia } from '@/features/media/domain/prepared_media'
import { type ChatGif, chatGifs, wireIdOf } from './chat_gif'
import type { ChatMessage } from './chat_message'

/** What a member has sent, until the service has it. */
export interface OutgoingMessage {
  /** Given once: however often the message is sent, it arrives as one. */
  readonly clientMessageId: string
  readonly conversationId: string
  readonly createdAt: Date
  readonly text?: string
  readonly gif?: ChatGif
  readonly postId?: string
  readonly liveId?: string
  /** A photo of this phone, as large as the camera made it. The journal keeps it until it is prepared … */
  readonly pickedPhoto?: Blob
  /** … and the files that are sent as long as the message waits. */
  readonly localPhoto?: PreparedMedia
  /** The same, once the service has it. */
  readonly photoId?: string
  readonly replyToId?: string
  /** Why the service refused it: it waits for the member. */
  readonly failure?: ApiException
}

export type MessageContent = Pick<
  OutgoingMessage,
  'text' | 'gif' | 'pickedPhoto' | 'postId' | 'liveId' | 'replyToId'
>

export const compose = (conversationId: string, content: MessageContent): OutgoingMessage => ({
  clientMessageId: crypto.randomUUID(),
  conversationId,
  createdAt: new Date(),
  ...content,
})

export const readOutgoingMessage = (json: Json): OutgoingMessage =>
  present({
    clientMessageId: json.text('clientMessageId'),
    conversationId: json.text('conversationId'),
    createdAt: json.time('createdAt'),
    text: json.optional.text('text'),
    gif: json.optional.enum('gifId', chatGifs),
    postId: json.optional.text('postId'),
    liveId: json.optional.text('liveId'),
    photoId: json.optional.text('photoId'),
    replyToId: json.optional.text('replyToId'),
    failure: json.optional.object('failure', ApiException.fromJson),
  })

/** The form that `readOutgoingMessage` reads, without the photo. */
export const writeOutgoingMessage = ({
  gif,
  createdAt,
  failure,
  pickedPhoto: _picked,
  localPhoto: _local,
  ...rest
}: OutgoingMessage): JsonObject =>
  present({
    ...rest,
    createdAt: createdAt.toISOString(),
    gifId: gif && wireIdOf(gif),
    failure: failure?.toJSON(),
  })

/** As it stands in the conversation while it waits. */
export const waitingMessage = (message: OutgoingMessage, senderId: string): ChatMessage => {
  const { clientMessageId, conversationId, createdAt, gif, postId, liveId, replyToId, failure } = message
  const hasPhoto = message.pickedPhoto ?? message.localPhoto ?? message.photoId
  return present({
    id: clientMessageId,
    conversationId,
    senderId,
    clientMessageId,
    createdAt,
    kind: postId ? ('postShare' as const) : liveId ? ('liveShare' as const) : ('text' as const),
    text: message.text ?? (hasPhoto && '📷'),
    gif,
    postId,
    replyToId,
    status: failure ? ('failed' as const) : ('sending' as const),
    failure,
  })
}
