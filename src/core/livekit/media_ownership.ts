import { once } from '../runs'
import type { RoomConnection } from './room_connection'

interface OwnershipRequests {
  confirm(connectionId: string): Promise<unknown>
  /** Gives up a connection that never took over; the call or stream goes on where it is. */
  abandon(connectionId: string): Promise<unknown>
  /** Ends the call or stream for this member. */
  hangUp(connectionId: string | undefined): Promise<unknown>
}

/** What the service is told of one way into a media room: once that it is used, and once that it is over. */
export class MediaOwnership {
  #isConfirmed = false
  #hasEnded = false
  #confirming: Promise<unknown> | undefined

  constructor(
    /** Of the call or stream. */
    readonly id: string,
    readonly connection: RoomConnection,
    private readonly requests: OwnershipRequests,
  ) {}

  async confirm(): Promise<void> {
    if (this.#hasEnded) throw new Error('This media ownership was released')
    this.#confirming = this.#confirmOnce()
    await this.#confirming
  }

  end(): Promise<void> {
    this.#hasEnded = true
    return this.#endOnce()
  }

  readonly #confirmOnce = once(async () => {
    const { connectionId } = this.connection
    if (connectionId === undefined) throw new Error('Media ownership requires a connection generation')
    await this.requests.confirm(connectionId)
    this.#isConfirmed = true
  })

  readonly #endOnce = once(async () => {
    const { connectionId, replacing } = this.connection
    // A device that takes over ends the call itself once it was confirmed, and before that only its own attempt.
    if (replacing) await this.#confirming?.catch(() => {})
    if (!replacing || this.#isConfirmed) await this.requests.hangUp(connectionId)
    else if (connectionId !== undefined) await this.requests.abandon(connectionId)
  })
}
