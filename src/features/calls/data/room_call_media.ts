/*
 * Connects the member's own devices, which `OwnMedia` keeps, with the room of one call. Wishes go
 * through `#change` to `#own`; its changes and the news of the room both arrive at `#tell`, which
 * passes on only real differences. `openDevices` comes first, then `connect`. `close` may come in
 * the middle of either: it sets `#isClosed`, which silences the events and rejects later wishes.
 */
import { reporter } from '@/core/errors/reporter'
import { Events } from '@/core/events'
import { present } from '@/core/json'
import type { MediaRoom, RoomListener } from '@/core/livekit/media_room'
import { type Devices, type OwnDevice, OwnMedia, type ReceivingRoom } from '@/core/livekit/own_media'
import type { RoomConnection } from '@/core/livekit/room_connection'
import { once } from '@/core/runs'
import { CaptureError } from '@/platform/capture/lent_device'
import { sameMembers } from '@/platform/container/same_members'
import { claimSound } from '@/platform/sound/audio_session'
import type { CallMedia, CallMediaEvent, CallVideos } from '../domain/call_media'
import { DeviceRefused } from '../domain/device_refused'

/** What a call needs of a `MediaRoom`. */
export type CallRoom = ReceivingRoom & Pick<MediaRoom, 'others' | 'connect' | 'leave'>

interface Needs extends Devices {
  readonly openRoom: (listener: RoomListener) => Promise<CallRoom>
}

/**
 * Rejects `connect` and any wish once the call is closed. It is no `UserFacingError`, unlike a
 * refused device.
 */
class CallIsClosed extends Error {}

export class RoomCallMedia implements CallMedia {
  readonly #own: OwnMedia
  /**
   * Known before the joining begins, so that `close` can leave a room that is still being joined.
   */
  #entering: CallRoom | undefined
  /** The room, once it has let the member in. */
  #room: CallRoom | undefined
  /**
   * False at first, so an empty room tells nothing on joining, and the first one found there is a
   * 'peerBack'.
   */
  #isPeerThere = false
  #isClosed = false
  #endSound = () => {}
  /**
   * What listeners may assume without having heard anything: a voice call that opens as usual
   * tells no 'devices'.
   */
  #told = { micOn: true, cameraOn: false }
  #videos: CallVideos = {}
  readonly #events = new Events<CallMediaEvent>()
  readonly #views = new Events<void>()

  constructor(private readonly needs: Needs) {
    this.#own = new OwnMedia(needs)
    this.#own.changes.listen(() => this.#tell())
  }

  get micOn() {
    return this.#own.microphoneOn
  }

  get cameraOn() {
    return this.#own.cameraOn
  }

  get videos() {
    return this.#videos
  }

  get isRoomConnected() {
    return this.#room?.isConnected ?? false
  }

  async openDevices(video: boolean) {
    this.#endSound = claimSound('play-and-record')
    // Both in one moment: the member is asked once. Without a picture it is still a call.
    await Promise.all([
      this.#change('microphone', () => this.#own.openMicrophone()),
      video && this.setCamera(true).catch(this.#note),
    ])
  }

  async connect(connection: RoomConnection) {
    const room = await this.needs.openRoom(this.#listener)
    this.#entering = room
    // Closed while the room was being opened: `close` had no room to leave then, so it is left
    // here.
    if (this.#isClosed) {
      await room.leave()
      throw new CallIsClosed()
    }
    await room.connect(connection)
    // Closed during the joining: `close` knew the room by `#entering` and has seen to the leaving
    // itself.
    if (this.#isClosed) throw new CallIsClosed()
    this.#room = room
    this.#own.sendTo(room)
    this.#lookAround()
    // Nobody waits for these: the other one can be seen and heard already.
    this.#own.sent('camera').catch(error => {
      this.#note(error)
      // A camera that cannot be sent is switched off, so that `cameraOn` does not promise a
      // picture. A microphone that cannot be sent ends the call with 'lost' instead.
      this.#own.setCamera(false).catch(this.#note)
    })
    this.#own.sent('microphone').catch(error => {
      this.#note(error)
      this.#emit('lost')
    })
  }

  setMicrophone(on: boolean) {
    return this.#change('microphone', () => this.#own.setMicrophone(on))
  }

  setCamera(on: boolean) {
    return this.#change('camera', () => this.#own.setCamera(on))
  }

  flipCamera() {
    return this.#change('camera', () => this.#own.flipCamera())
  }

  listen(heard: (event: CallMediaEvent) => void) {
    return this.#events.listen(heard)
  }

  listenToVideos(heard: () => void) {
    return this.#views.listen(heard)
  }

  close() {
    // First of all, so that nothing the next steps set off is told as an event. Listeners to the
    // videos are not silenced: they still hear that the pictures are gone.
    this.#isClosed = true
    this.#room = undefined
    this.#own.end()
    this.#endSound()
    return this.#leave()
  }

  readonly #leave = once(async () => {
    await this.#entering?.leave()
  })

  /**
   * Names the device in a `CaptureError`, which by itself does not say whether microphone or
   * camera was refused. Other errors pass unchanged. Being async, it rejects after the end rather
   * than throwing at the caller.
   */
  async #change(device: OwnDevice, change: () => Promise<void>) {
    if (this.#isClosed) throw new CallIsClosed()
    try {
      await change()
    } catch (error) {
      throw error instanceof CaptureError ? new DeviceRefused(device, error) : error
    }
  }

  readonly #note = (error: unknown) => {
    if (!this.#isClosed) reporter.recordMessage(`call media: ${error}`)
  }

  // ---- what is seen and heard here ----

  readonly #listener: RoomListener = {
    changed: () => this.#lookAround(),
    reconnecting: () => this.#emit('reconnecting'),
    reconnected: () => {
      this.#emit('reconnected')
      // Changes of the others were skipped while the line was gone. If they left meanwhile,
      // 'peerAway' follows 'reconnected' here.
      this.#lookAround()
    },
    lost: why => {
      reporter.recordMessage(`call media disconnected: ${why}`)
      this.#emit('lost')
    },
  }

  #lookAround() {
    this.#tell()
    // While the member's own line is gone, the room knows nothing of the other one.
    if (!this.#room?.isConnected) return
    const isPeerThere = this.#room.others.some(each => !each.isAway)
    if (isPeerThere === this.#isPeerThere) return
    this.#isPeerThere = isPeerThere
    this.#emit(isPeerThere ? 'peerBack' : 'peerAway')
  }

  #tell() {
    const { micOn, cameraOn } = this
    if (!sameMembers(this.#told, { micOn, cameraOn })) {
      this.#told = { micOn, cameraOn }
      this.#emit('devices')
    }
    // A member who comes from another device is there twice for a moment.
    const remote = this.#room?.others.findLast(each => each.video)?.video
    const videos: CallVideos = present({ remote, local: this.#own.video })
    // `videos` is a new object each time, so its parts are compared. Otherwise every stir in the
    // room would tell of new pictures.
    if (sameMembers(videos.remote, this.#videos.remote) && sameMembers(videos.local, this.#videos.local))
      return
    this.#videos = videos
    this.#views.tell()
  }

  #emit(event: CallMediaEvent) {
    if (!this.#isClosed) this.#events.tell(event)
  }
}
