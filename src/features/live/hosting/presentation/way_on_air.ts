import type { Attempt } from '@/core/attempt'
import { reporter } from '@/core/errors/reporter'
import { MediaOwnership } from '@/core/livekit/media_ownership'
import type { RoomConnection } from '@/core/livekit/room_connection'
import { ApiException } from '@/core/network/api_exception'
import { type LiveMedia, LiveMediaException } from '../../domain/live_media'
import { rejoinDelays, rejoinOnSchedule } from '../../presentation/live_rejoin'
import type { HostNeeds } from './host_needs'

type Needs = Pick<HostNeeds, 'service' | 'sayEnd'>

/** How a stream is on air: by one connection and, after its loss, by the next one, once that is confirmed. */
export class WayOnAir {
  #ownership: MediaOwnership
  /** The connection that is to take the place of a lost one. */
  #next: MediaOwnership | undefined

  constructor(
    readonly streamId: string,
    connection: RoomConnection,
    private readonly needs: Needs,
  ) {
    this.#ownership = this.#ownershipOf(connection)
  }

  get connectionId() {
    return this.#ownership.connection.connectionId
  }

  /** Sends the picture, until the service says that it is on air. `prepare`: what has to be known before. */
  begin(attempt: Attempt, media: LiveMedia, prepare: () => Promise<void>) {
    let isPublished = false
    const send = async () => {
      if (!(isPublished && media.isRoomConnected)) {
        await prepare()
        await media.publish(this.#ownership.connection)
      }
      isPublished = true
      if (!attempt.isOver) await this.#ownership.confirm()
    }
    return rejoinOnSchedule(send, () => !attempt.isOver, [0, ...rejoinDelays().slice(1)])
  }

  /** The same after a loss. Until the new connection is confirmed, the lost one counts. */
  comeBack(attempt: Attempt, media: LiveMedia) {
    let isPublished = false
    const send = async () => {
      const next = (this.#next ??= await this.#prepare())
      // The stream has ended meanwhile, and nobody else would give this connection back.
      if (attempt.isOver) return this.#release(next)
      if (!(isPublished && media.isRoomConnected)) await media.publish(next.connection)
      isPublished = true
      if (attempt.isOver) return
      try {
        await next.confirm()
      } catch (error) {
        if (!(error instanceof ApiException && error.code === 'live_preparation_expired')) throw error
        this.#next = undefined
        isPublished = false
        throw new LiveMediaException('prepared for too long', { cause: error })
      }
      if (attempt.isOver) return
      this.#ownership = next
      this.#next = undefined
    }
    return rejoinOnSchedule(send, () => !attempt.isOver)
  }

  /** Ends the stream. */
  end() {
    this.giveUp()
    return this.#ownership.end()
  }

  /** Ends the stream, unless it is on air by another connection. Nobody waits for the answer. */
  leave() {
    this.giveUp()
    this.#release(this.#ownership)
  }

  /** The stream goes on without this phone, or waits for its host. */
  giveUp() {
    if (this.#next) this.#release(this.#next)
  }

  async #prepare() {
    const how = { back: true, retry: false, connectionId: this.connectionId }
    const { playback } = await this.needs.service.join(this.streamId, how)
    if (playback.kind !== 'webrtc') throw new LiveMediaException('no room to send to')
    return this.#ownershipOf(playback.connection)
  }

  #ownershipOf(connection: RoomConnection) {
    const { streamId } = this
    const { service, sayEnd } = this.needs
    return new MediaOwnership(streamId, connection, {
      confirm: connectionId => service.ready(streamId, connectionId),
      abandon: connectionId => sayEnd({ streamId, connectionId, isUnused: true }),
      hangUp: connectionId => sayEnd({ streamId, connectionId: connectionId ?? null, isUnused: false }),
    })
  }

  #release(ownership: MediaOwnership) {
    ownership.end().catch(error => {
      if (error instanceof ApiException) reporter.recordMessage(`stream ownership not released: ${error}`)
      else reporter.reportError(error, 'releasing a stream')
    })
  }
}
