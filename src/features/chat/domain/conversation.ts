import { Json, type JsonObject, present } from '@/core/json'
import { readUserSummary, type UserSummary } from '@/features/people/domain/user_summary'
import { type ChatMessage, newerCopy, readChatMessage } from './chat_message'
import type { Unread } from './chat_unread'

export interface Conversation extends Unread {
  readonly id: string
  /** Absent when their account is gone. */
  readonly peer?: UserSummary
  /** Absent also when only a newer app knows what it is: nobody loses a whole conversation for that. */
  readonly lastMessage?: ChatMessage
  readonly peerLastReadMessageId?: string
  readonly canMessage: boolean
  readonly canCall: boolean
}

export const readConversation = (json: Json): Conversation =>
  present({
    id: json.text('id'),
    unreadCount: json.integer('unreadCount'),
    unreadRevision: json.integer('unreadRevision'),
    peer: json.optional.object('peer', readUserSummary),
    lastMessage: json.known('lastMessage', readChatMessage),
    peerLastReadMessageId: json.optional.text('peerLastReadMessageId'),
    canMessage: json.boolean('canMessage'),
    canCall: json.boolean('canCall'),
  })

/**
 * What two copies say together, in the service's own words, whichever came first: nothing that only grows ever goes back.
 * `isLate`: the other one was asked for before the known one came.
 */
export function newerConversation(known: JsonObject, other: JsonObject, isLate: boolean): JsonObject {
  const [a, b] = [readConversation(Json.of(known)), readConversation(Json.of(other))]
  const isKnownLastMessage = newerLastMessage(a.lastMessage, b.lastMessage) === a.lastMessage
  const isOlder = a.unreadRevision === b.unreadRevision ? isLate : a.unreadRevision > b.unreadRevision
  return {
    ...(isOlder ? known : other),
    lastMessage: (isKnownLastMessage ? known : other).lastMessage,
    peerLastReadMessageId: greater(a.peerLastReadMessageId, b.peerLastReadMessageId) ?? null,
  }
}

function newerLastMessage(known: ChatMessage | undefined, other: ChatMessage | undefined) {
  if (!known || !other) return known ?? other
  if (known.id === other.id) return newerCopy(known, other)
  return known.id > other.id ? known : other
}

const greater = (a: string | undefined, b: string | undefined) => (a !== undefined && (!b || a > b) ? a : b)

/** The latest message first; conversations without one come last. */
export function compareConversations(a: Conversation, b: Conversation): number {
  const [ours, theirs] = [a, b].map(each => each.lastMessage?.createdAt.getTime() ?? Number.NEGATIVE_INFINITY)
  if (ours !== theirs) return ours! > theirs! ? -1 : 1
  if (!a.lastMessage || a.id === b.id) return 0
  return a.id > b.id ? -1 : 1
}
