import { reporter } from '@/core/errors/reporter'
import { Events } from '@/core/events'
import { present } from '@/core/json'
import type { MediaRoom, RoomListener } from '@/core/livekit/media_room'
import { OwnCamera } from '@/core/livekit/own_camera'
import { OwnMicrophone } from '@/core/livekit/own_microphone'
import type { RoomConnection } from '@/core/livekit/room_connection'
import { once } from '@/core/runs'
import type { CameraWish } from '@/platform/capture/devices'
import { CaptureError, type LentDevice } from '@/platform/capture/lent_device'
import { sameMembers } from '@/platform/container/same_members'
import { claimSound } from '@/platform/sound/audio_session'
import type { CallMedia, CallMediaEvent, CallVideos } from '../domain/call_media'
import { DeviceRefused } from '../domain/device_refused'

/** What a call needs of a `MediaRoom`. */
export type CallRoom = Pick<MediaRoom, 'isConnected' | 'others' | 'connect' | 'leave'> &
  Record<'microphone' | 'camera', Pick<MediaRoom['camera'], 'send'>>

interface Needs {
  readonly microphone: LentDevice<'voice'>
  readonly camera: LentDevice<CameraWish>
  readonly openRoom: (listener: RoomListener) => Promise<CallRoom>
}

class CallIsClosed extends Error {}

/** What others get follows the devices: whatever opens, changes or takes one away is seen in the room by itself. */
export class RoomCallMedia implements CallMedia {
  readonly #microphone: OwnMicrophone
  readonly #camera: OwnCamera
  #entering: CallRoom | undefined
  /** The room, once it has let the member in. */
  #room: CallRoom | undefined
  #isPeerThere = false
  #isClosed = false
  #endSound = () => {}
  #told = { micOn: true, cameraOn: false }
  #videos: CallVideos = {}
  readonly #events = new Events<CallMediaEvent>()
  readonly #views = new Events<void>()

  constructor(private readonly needs: Needs) {
    const listener = { changed: () => this.#follow(), lost: this.#note }
    this.#microphone = new OwnMicrophone(needs.microphone, true, listener)
    this.#camera = new OwnCamera(needs.camera, listener)
  }

  get micOn() {
    return this.#microphone.isOn
  }

  get cameraOn() {
    return this.#camera.track !== undefined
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
      this.#open('microphone', () => this.#microphone.open()),
      video && this.#open('camera', () => this.#camera.turnOn()).catch(this.#note),
    ])
  }

  async connect(connection: RoomConnection) {
    const room = await this.needs.openRoom(this.#listener)
    this.#entering = room
    if (this.#isClosed) {
      await room.leave()
      throw new CallIsClosed()
    }
    await room.connect(connection)
    if (this.#isClosed) throw new CallIsClosed()
    this.#room = room
    this.#lookAround()
    // Nobody waits for these: the other one can be seen and heard already.
    this.#sendPicture().catch(this.#note)
    this.#sendSound().catch(error => {
      this.#note(error)
      this.#emit('lost')
    })
  }

  async setMicrophone(on: boolean) {
    await this.#open('microphone', () => this.#microphone.turn(on))
    await this.#sendSound()
  }

  async setCamera(on: boolean) {
    if (on) await this.#open('camera', () => this.#camera.turnOn())
    else this.#camera.turnOff()
    await this.#sendPicture()
  }

  async flipCamera() {
    if (this.cameraOn) await this.#open('camera', this.#camera.flip)
  }

  listen(heard: (event: CallMediaEvent) => void) {
    return this.#events.listen(heard)
  }

  listenToVideos(heard: () => void) {
    return this.#views.listen(heard)
  }

  close() {
    this.#isClosed = true
    this.#room = undefined
    this.#microphone.close()
    this.#camera.turnOff()
    this.#endSound()
    return this.#leave()
  }

  readonly #leave = once(async () => {
    await this.#entering?.leave()
  })

  async #open(device: 'microphone' | 'camera', open: () => Promise<void>) {
    if (this.#isClosed) throw new CallIsClosed()
    try {
      await open()
    } catch (error) {
      throw error instanceof CaptureError ? new DeviceRefused(device, error) : error
    }
  }

  // ---- what the others get ----

  #follow() {
    this.#tell()
    this.#sendSound().catch(this.#note)
    this.#sendPicture().catch(this.#note)
  }

  async #sendSound() {
    await this.#room?.microphone.send(this.#microphone.track)
  }

  async #sendPicture() {
    try {
      await this.#room?.camera.send(this.#camera.track)
    } catch (error) {
      this.#camera.turnOff()
      throw error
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
    const videos: CallVideos = present({ remote, local: this.#camera.video })
    if (sameMembers(videos.remote, this.#videos.remote) && sameMembers(videos.local, this.#videos.local))
      return
    this.#videos = videos
    this.#views.tell()
  }

  #emit(event: CallMediaEvent) {
    if (!this.#isClosed) this.#events.tell(event)
  }
}
