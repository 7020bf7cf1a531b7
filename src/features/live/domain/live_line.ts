import type { Parcel } from '@/core/outbox/parcel'
import type { LiveChatMessage } from './stream_details'

/** What the member has said in the chat of a stream, until the service has it. */
export interface LiveLine {
  readonly streamId: string
  readonly text: string
  /** The member hosts the stream. */
  readonly isHost: boolean
}

/** The name under which these lines wait in the outbox. */
export const liveLineKind = 'liveLine'

/** The parcels that hold lines for the chat of this stream. */
export const ownLines = (parcels: readonly Parcel[], streamId: string) =>
  parcels.filter(
    (each): each is Parcel<LiveLine> =>
      each.kind === liveLineKind && (each.content as LiveLine).streamId === streamId,
  )

/** A line as the chat shows it. */
export interface ShownLiveMessage extends LiveChatMessage {
  /** Only of the member's own lines, until the service has them. */
  readonly delivery?: 'sending' | 'failed'
}
