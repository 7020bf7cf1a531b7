import type { ChatMessage } from './chat_message'
import { type OutgoingMessage, waitingMessage } from './outgoing_message'

/** A message keeps its row when it has arrived. */
export const rowKeyOf = ({ senderId, clientMessageId }: ChatMessage) => `${senderId} ${clientMessageId}`

/** What stands in a conversation, the oldest first: what the service has, and below it what still waits here. */
export function chatTimeline(
  myId: string,
  history: readonly ChatMessage[],
  waiting: readonly OutgoingMessage[],
  corrections: ReadonlyMap<string, string> = new Map(),
): readonly ChatMessage[] {
  const rows = history.toReversed().map(message => {
    const text = corrections.get(message.id)
    return text === undefined || message.deletedAt ? message : { ...message, text, isCorrected: true }
  })
  if (waiting.length === 0) return rows
  const arrived = new Set(
    history.filter(({ senderId }) => senderId === myId).map(({ clientMessageId }) => clientMessageId),
  )
  const missing = waiting.filter(({ id }) => !arrived.has(id))
  return [...rows, ...missing.map(each => waitingMessage(each, myId))]
}
