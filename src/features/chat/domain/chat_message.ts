import { type Json, parseTime, present } from '@/core/json'
import { findByApiName } from '@/core/network/api_enum'
import type { ApiException } from '@/core/network/api_exception'
import { type CallRecord, readCallRecord } from '@/features/calls/domain/call_record'
import { type LiveStream, readLiveStream } from '@/features/live/domain/live_stream'
import { type ImageAttachment, readImageAttachment } from '@/features/media/domain/visual_media'
import { readPost } from '@/features/posts/domain/post'
import { readStory, type Story } from '@/features/stories/domain/story'
import { type ChatGif, chatGifs } from './chat_gif'

/** Messages of other kinds, which the service may send one day, are shown as texts. */
export const messageKinds = ['text', 'postShare', 'liveShare', 'storyReply', 'call'] as const

export interface ChatMessage {
  /** Of two messages the greater id, in plain text order, is the newer one. */
  readonly id: string
  readonly conversationId: string
  readonly senderId: string
  /** Given by the sender's phone: the message waits under it, and arrives with it. */
  readonly clientMessageId: string
  readonly createdAt: Date
  /** As the service wrote it: it counts microseconds, which a `Date` does not know. */
  readonly updatedAt?: string
  readonly kind: (typeof messageKinds)[number]
  readonly text?: string
  readonly gif?: ChatGif
  readonly photo?: ImageAttachment
  readonly record?: CallRecord
  /** A shared post, whose record is among those of all posts. Absent also when the post is gone. */
  readonly postId?: string
  /** A shared stream. Absent also when it is gone; the same holds for the story. */
  readonly live?: LiveStream
  /** The story that the message answers. */
  readonly story?: Story
  readonly replyToId?: string
  readonly editedAt?: Date
  readonly deletedAt?: Date
  readonly status: 'sending' | 'sent' | 'failed'
  /** Its author has given it this text, and the service doesn't have that yet. */
  readonly isCorrected?: boolean
  /** Why the service refused it. */
  readonly failure?: ApiException
}

export const readChatMessage = (json: Json): ChatMessage =>
  present({
    id: json.text('id'),
    conversationId: json.text('conversationId'),
    senderId: json.text('senderId'),
    clientMessageId: json.text('clientMessageId'),
    createdAt: json.time('createdAt'),
    updatedAt: readVersion(json),
    kind: findByApiName(messageKinds, json.raw.kind) ?? 'text',
    text: json.optional.text('text'),
    gif: json.optional.enum('gifId', chatGifs),
    photo: json.optional.object('photo', readImageAttachment),
    record: json.optional.object('record', readCallRecord),
    postId: json.optional.object('post', readPost)?.id,
    live: json.optional.object('live', readLiveStream),
    story: json.optional.object('story', readStory),
    replyToId: json.optional.text('replyToId'),
    editedAt: json.optional.time('editedAt'),
    deletedAt: json.optional.time('deletedAt'),
    status: 'sent' as const,
  })

export const readVersion = (json: Json, key = 'updatedAt'): string =>
  json.value(key, 'date and time', value => (parseTime(value) ? (value as string) : undefined))

/** What is left of a message that was deleted: after this version, and before a later one that brings it back. */
export const deletedCopy = ({
  id,
  conversationId,
  senderId,
  clientMessageId,
  createdAt,
  updatedAt,
}: ChatMessage): ChatMessage =>
  present({
    id,
    conversationId,
    senderId,
    clientMessageId,
    createdAt,
    updatedAt,
    kind: 'text' as const,
    deletedAt: new Date(),
    status: 'sent' as const,
  })

/** Of two copies of one message the true one: the later version or, of the same version, the deleted one. */
export function newerCopy(known: ChatMessage, other: ChatMessage): ChatMessage {
  const order = compareVersions(known.updatedAt, other.updatedAt)
  return order > 0 || (order === 0 && known.deletedAt && !other.deletedAt) ? known : other
}

/** Above 0 when the first is the later one. What has no version was made here, and is the older one. */
export function compareVersions(a: string | undefined, b: string | undefined): number {
  if (a === undefined || b === undefined) return Number(a !== undefined) - Number(b !== undefined)
  const [first, second] = [a, b].map(each => `${fraction(each)}`.padEnd(9, '0'))
  return wholeSeconds(a) - wholeSeconds(b) || Number(first) - Number(second)
}

const wholeSeconds = (time: string) => Math.floor(Date.parse(time) / 1000)

const fraction = (time: string) => time.match(/\.(\d+)/)?.[1] ?? ''

/** Puts messages into a list that runs from the newest to the oldest. What stays the same stays the same object. */
export function withMessages(
  list: readonly ChatMessage[],
  news: readonly ChatMessage[],
): readonly ChatMessage[] {
  const known = new Map(news.map(each => [each.id, each]))
  const merged = list.map(each => {
    const other = known.get(each.id)
    known.delete(each.id)
    return other ? newerCopy(each, other) : each
  })
  if (known.size === 0) return merged.some((each, i) => each !== list[i]) ? merged : list
  return [...merged, ...known.values()].sort((a, b) => (a.id < b.id ? 1 : -1))
}

/** Not when its photo was refused or is gone: another attempt would end the same way. */
export const canSendAgain = ({ status, failure }: ChatMessage) =>
  status === 'failed' &&
  !['media_rejected', 'media_too_large', 'chat_photo_unavailable'].includes(failure?.code ?? '')

const day = 24 * 3_600_000

/** A stream that the reader may still be invited to. */
export const passesOnClosedStream = ({ kind, live, status, createdAt }: ChatMessage) =>
  kind === 'liveShare' && !live && status === 'sent' && createdAt.getTime() > Date.now() - day

/** A stream that is on air, a story of today: its message does not change when it is over, or open to its reader. */
export const passesOnWhatChanges = (message: ChatMessage) => {
  const { live, story } = message
  if (live) return live.status !== 'ended'
  return passesOnClosedStream(message) || (story !== undefined && story.expiresAt.getTime() > Date.now())
}

export const isReadUpTo = (messageId: string, readMark: string | undefined) =>
  readMark !== undefined && messageId <= readMark
