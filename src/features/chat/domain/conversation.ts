import { type Json, present } from '@/core/json'
import { readUserSummary, type UserSummary } from '@/features/people/domain/user_summary'
import { type ChatMessage, newerCopy, readChatMessage } from './chat_message'

export interface Conversation {
  readonly id: string
  readonly unreadCount: number
  /** Grows with each change of what the member has read here: of two, the greater one is the news. */
  readonly unreadRevision: number
  /** Absent when their account is gone. */
  readonly peer?: UserSummary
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
    lastMessage: json.optional.object('lastMessage', readChatMessage),
    peerLastReadMessageId: json.optional.text('peerLastReadMessageId'),
    canMessage: json.boolean('canMessage'),
    canCall: json.boolean('canCall'),
  })

/** What two copies say together, whichever came first: nothing that only grows ever goes back. */
export function newerConversation(known: Conversation | undefined, other: Conversation): Conversation {
  if (!known) return other
  const newer = known.unreadRevision > other.unreadRevision ? known : other
  return present({
    ...newer,
    lastMessage: newerLastMessage(known.lastMessage, other.lastMessage),
    peerLastReadMessageId: greater(known.peerLastReadMessageId, other.peerLastReadMessageId),
  })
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
