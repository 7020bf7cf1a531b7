import type { LiveChatMessage } from '../../domain/stream_details'

/** What the member has said in the chat of a stream, until the service has it. */
export interface LiveLine {
  readonly streamId: string
  readonly text: string
  /** They have said it on air. */
  readonly isHost: boolean
}

/** The name under which they wait. */
export const liveLineKind = 'liveLine'

/** A line as the chat shows it. */
export interface ShownLiveMessage extends LiveChatMessage {
  /** Of one's own, until the service has it. */
  readonly delivery?: 'sending' | 'failed'
}
