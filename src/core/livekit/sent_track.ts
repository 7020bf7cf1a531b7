import {
  ConnectionState,
  type CoreRoom,
  LocalAudioTrack,
  LocalVideoTrack,
  RoomEvent,
  Track,
} from 'livekit-client/core'
import { after } from '@/platform/time/timers'
import { reporter } from '../errors/reporter'
import { RefreshQueue } from '../values/refresh_queue'

/** The service's permissions name sources by these numbers. */
const numbers: Partial<Record<Track.Source, number>> = {
  [Track.Source.Camera]: 1,
  [Track.Source.Microphone]: 2,
}

/** In milliseconds: how long the others' pictures have time to show before this phone begins to send. */
const firstLook = 100

/**
 * What a room gets from one of the member's devices. The device stays its owner's: nothing here stops it. What the room
 * does not allow waits until it does.
 */
export class SentTrack {
  #wanted: MediaStreamTrack | undefined
  #sent: LocalAudioTrack | LocalVideoTrack | undefined
  /** How often the service has taken out of the room what it had from here. */
  #removals = 0

  constructor(
    private readonly room: CoreRoom,
    private readonly source: Track.Source,
  ) {
    room.on(RoomEvent.ParticipantPermissionsChanged, (_, { isLocal }) => {
      if (!isLocal) return
      if (!this.#isAllowed) {
        this.#sent = undefined
        this.#removals++
      } else if (this.#wanted && !this.#sent)
        this.#steps.request().catch(error => reporter.recordMessage(`allowed, but not sent: ${error}`))
    })
  }

  get #isAllowed() {
    const { canPublish, canPublishSources: allowed = [] } = this.room.localParticipant.permissions ?? {}
    return canPublish && (allowed.length === 0 || allowed.some(each => each === numbers[this.source]))
  }

  /** Sends this track, or nothing for the moment. Settles when it is so; the latest wish wins. */
  send(track: MediaStreamTrack | undefined): Promise<void> {
    this.#wanted = track
    return this.#steps.request()
  }

  readonly #steps = new RefreshQueue(async () => {
    for (;;) {
      await isThere(this.room)
      // To begin to send keeps the page busy: whoever comes sees the others first.
      if (!this.#sent) await new Promise<void>(done => after(firstLook, done))
      let isInterrupted = false
      const interrupt = () => {
        isInterrupted = true
      }
      this.room.on(RoomEvent.ConnectionStateChanged, interrupt)
      try {
        return await this.#step(this.#wanted)
      } catch (error) {
        // What a lost line has interrupted is done again when it is back. It may be back before that is noticed.
        if (!isInterrupted) throw error
      } finally {
        this.room.off(RoomEvent.ConnectionStateChanged, interrupt)
      }
    }
  })

  async #step(track: MediaStreamTrack | undefined) {
    const before = this.#sent
    if (!track) await before?.mute()
    else if (before) {
      if (before.mediaStreamTrack !== track) await before.replaceTrack(track, true)
      await before.unmute()
    } else if (this.#isAllowed) {
      const sent = track.kind === 'audio' ? new LocalAudioTrack(track) : new LocalVideoTrack(track)
      const removals = this.#removals
      const { localParticipant } = this.room
      await localParticipant.publishTrack(sent, { source: this.source })
      if (removals === this.#removals) this.#sent = sent
      // The service took out what was there by then. This came later: left there, it would hide whatever follows.
      else await localParticipant.unpublishTrack(sent)
    }
  }
}

/** Fails when the room has been left. */
function isThere(room: CoreRoom): Promise<void> {
  return new Promise((come, fail) => {
    const look = () => {
      if (room.state === ConnectionState.Connected) come()
      else if (room.state === ConnectionState.Disconnected) fail(new Error('There is no room any more'))
      else return
      room.off(RoomEvent.ConnectionStateChanged, look)
    }
    room.on(RoomEvent.ConnectionStateChanged, look)
    look()
  })
}
