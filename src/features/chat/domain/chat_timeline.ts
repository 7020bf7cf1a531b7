import type { ChatMessage } from './chat_message'
import { type OutgoingMessage, waitingMessage } from './outgoing_message'

/** A message keeps its row when it has arrived. */
export const rowKeyOf = ({ senderId, clientMessageId }: ChatMessage) => `${senderId} ${clientMessageId}`

/** What stands in a conversation, the oldest first: what the service has, and below it what still waits here. */
export function chatTimeline(
  conversationId: string,
  myId: string,
  history: readonly ChatMessage[],
  queue: readonly OutgoingMessage[],
): readonly ChatMessage[] {
  const waiting = queue.filter(each => each.conversationId === conversationId)
  const rows = history.toReversed()
  if (waiting.length === 0) return rows
  const arrived = new Set(
    history.filter(({ senderId }) => senderId === myId).map(({ clientMessageId }) => clientMessageId),
  )
  const missing = waiting.filter(({ clientMessageId }) => !arrived.has(clientMessageId))
  return [...rows, ...missing.map(each => waitingMessage(each, myId))]
}
