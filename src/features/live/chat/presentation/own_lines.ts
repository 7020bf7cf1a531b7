import type { Parcel } from '@/core/outbox/parcel'
import { type LiveLine, liveLineKind } from '../domain/live_line'

/** The parcels that hold lines for the chat of this stream. */
export const ownLines = (parcels: readonly Parcel[], streamId: string) =>
  parcels.filter(
    (each): each is Parcel<LiveLine> =>
      each.kind === liveLineKind && (each.content as LiveLine).streamId === streamId,
  )
