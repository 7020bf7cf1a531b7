import { reporter } from '@/core/errors/reporter'
import { Events } from '@/core/events'
import { present } from '@/core/json'
import type { MediaRoom, RoomListener } from '@/core/livekit/media_room'
import { OwnCamera } from '@/core/livekit/own_camera'
import { OwnMicrophone } from '@/core/livekit/own_microphone'
import { memberOf, type RoomConnection } from '@/core/livekit/room_connection'
import type { RoomVideo } from '@/core/livekit/room_video'
import { shared } from '@/core/runs'
import type { CameraWish } from '@/platform/capture/devices'
import type { LentDevice } from '@/platform/capture/lent_device'
import { sameMembers } from '@/platform/container/same_members'
import { claimSound } from '@/platform/sound/audio_session'
import { after } from '@/platform/time/timers'
import { type LiveDrop, type LiveMedia, LiveMediaException, type LiveVideos } from '../domain/live_media'

/** What a stream needs of a `MediaRoom`. */
export type StreamRoom = Pick<
  MediaRoom,
  'isConnected' | 'others' | 'countPictures' | 'mayPublish' | 'connect' | 'leave' | 'setSound'
> &
  Record<'microphone' | 'camera', Pick<MediaRoom['camera'], 'send'>>

interface Needs {
  readonly microphone: LentDevice<'voice'>
  readonly camera: LentDevice<CameraWish>
  readonly openRoom: (listener: RoomListener) => Promise<StreamRoom>
}

/** In milliseconds: after so long, joining anew is faster than to wait for the room to come back. */
const patience = 20_000

const whyGone: readonly string[] = ['ROOM_DELETED', 'PARTICIPANT_REMOVED']

/** What the room gets follows the devices: whatever opens, changes or takes one away is seen there by itself. */
export class RoomLiveMedia implements LiveMedia {
  readonly #microphone: OwnMicrophone
  readonly #camera: OwnCamera
  #room: StreamRoom | undefined
  /** The host of the stream, for who watches it. Undefined on the host's own phone. */
  #hostId: string | undefined
  /** The member's own id, while they are a guest on stage. */
  #guestId: string | undefined
  #isHeard = true
  #hasLeft = false
  #endSound = () => {}
  #stopWaiting = () => {}
  #isStill = false
  #videos: LiveVideos = { guests: {} }
  readonly #drops = new Events<LiveDrop>()
  readonly #views = new Events<void>()

  constructor(private readonly needs: Needs) {
    this.#microphone = new OwnMicrophone(needs.microphone, false, {
      changed: () => this.#sendSound().catch(this.#note),
      lost: () => this.#drop('microphone'),
    })
    this.#camera = new OwnCamera(needs.camera, {
      changed: () => {
        this.#look()
        this.#sendPicture().catch(this.#note)
      },
      // A phone may take the camera away for a while, and gives it back when it is asked.
      lost: () => this.#camera.turnOn().catch(() => this.#cameraIsGone()),
    })
  }

  get videos() {
    return this.#videos
  }

  get isRoomConnected() {
    return this.#room?.isConnected ?? false
  }

  listenToVideos(heard: () => void) {
    return this.#views.listen(heard)
  }

  listenToDrops(heard: (drop: LiveDrop) => void) {
    return this.#drops.listen(heard)
  }

  openCamera() {
    return this.#try(async () => {
      this.#claim('play-and-record')
      if (!this.#camera.track) await this.#camera.turnOn()
    })
  }

  publish(connection: RoomConnection, microphoneOn: () => boolean) {
    return this.#try(async () => {
      await this.openCamera()
      await this.#enter(connection)
      await this.#sendPicture()
      // If the stream was left meanwhile, the microphone must not open any more.
      this.#stay()
      // Whoever can't be heard can still be seen.
      await this.#microphone.turn(microphoneOn()).catch(() => this.#drop('microphone'))
      await this.#sendSound()
    })
  }

  async republish(connection: RoomConnection, microphoneOn: () => boolean) {
    await this.leaveRoom()
    await this.publish(connection, microphoneOn)
  }

  watch(connection: RoomConnection, hostId: string) {
    this.#hostId = hostId
    return this.#try(async () => {
      this.#claim('playback')
      await this.#enter(connection)
    })
  }

  async countPictures() {
    const room = this.#room
    const host = room?.others.findLast(each => each.video && memberOf(each.id) === this.#hostId)
    return host && room?.countPictures(host.id)
  }

  setSound(on: boolean) {
    this.#isHeard = on
    this.#room?.setSound(on)
  }

  setMicrophone(on: boolean) {
    return this.#try(async () => {
      await this.#microphone.turn(on)
      await this.#sendSound()
    })
  }

  flipCamera() {
    return this.#try(async () => {
      if (this.#camera.track) await this.#camera.flip()
    })
  }

  goOnAir(guestId: string, { camera, microphone }: Parameters<LiveMedia['goOnAir']>[1]) {
    this.#guestId = guestId
    return this.#try(async () => {
      this.#claim('play-and-record')
      const room = this.#room
      if (!room) throw new LiveMediaException('not in the room')
      await Promise.all([
        room.mayPublish(patience),
        this.#microphone.turn(microphone),
        camera && this.#camera.turnOn(),
      ])
      // Awaited, since guests see their own picture already: if the others don't get it, this must fail.
      await Promise.all([room.microphone.send(this.#microphone.track), room.camera.send(this.#camera.track)])
    })
  }

  closeMicrophone() {
    this.#microphone.close()
  }

  leaveAir() {
    this.#microphone.close()
    this.#camera.turnOff()
    this.#guestId = undefined
    if (!this.#hasLeft) this.#claim('playback')
  }

  setCamera(on: boolean) {
    return this.#try(async () => {
      if (!on) return this.#camera.turnOff()
      try {
        await this.#camera.turnOn()
        await this.#sendPicture()
      } catch (error) {
        this.#camera.turnOff()
        throw error
      }
    })
  }

  leave() {
    this.#hasLeft = true
    this.#microphone.close()
    this.#camera.turnOff()
    this.#endSound()
    return this.leaveRoom()
  }

  // ---- inside ----

  /** Turns every failure into a `LiveMediaException`, and fails, too, if the stream was left meanwhile. */
  async #try(work: () => Promise<void>) {
    try {
      this.#stay()
      await work()
      this.#stay()
    } catch (cause) {
      if (cause instanceof LiveMediaException) throw cause
      throw new LiveMediaException(`${cause}`, { cause })
    }
  }

  /** Throws if the stream was left. */
  #stay() {
    if (this.#hasLeft) throw new LiveMediaException('Live media was cancelled')
  }

  #claim(use: 'playback' | 'play-and-record') {
    this.#endSound()
    this.#endSound = claimSound(use)
  }

  async #enter(connection: RoomConnection) {
    // Before this is true, `connect` throws, and nobody need hear of a drop.
    let isIn = false
    const room = await this.needs.openRoom({
      changed: () => this.#look(),
      reconnecting: () => {
        if (this.#isStill) return
        const stop = after(patience, () => this.#drop('network'))
        this.#isStill = true
        this.#stopWaiting = () => {
          stop()
          this.#isStill = false
        }
        this.#look()
      },
      reconnected: () => {
        this.#stopWaiting()
        this.#look()
      },
      lost: why => {
        reporter.recordMessage(`live media disconnected: ${why}`)
        if (isIn) this.#drop(whyGone.includes(why) ? 'ended' : 'network')
      },
    })
    this.#room = room
    room.setSound(this.#isHeard)
    try {
      this.#stay()
      await room.connect(connection)
      isIn = true
      this.#look()
    } catch (error) {
      await this.leaveRoom()
      throw error
    }
  }

  readonly leaveRoom = shared(async () => {
    this.#stopWaiting()
    const room = this.#room
    await room?.leave()
    if (this.#room === room) this.#room = undefined
    this.#look()
  })

  async #sendSound() {
    if (this.isRoomConnected) await this.#room!.microphone.send(this.#microphone.track)
  }

  async #sendPicture() {
    if (this.isRoomConnected) await this.#room!.camera.send(this.#camera.track)
  }

  /** Without the host's camera there is no stream; that of a guest may be missing. */
  #cameraIsGone() {
    if (this.#hostId === undefined) return this.#drop('network')
    this.#camera.turnOff()
    this.#drop('camera')
  }

  readonly #note = (error: unknown) => {
    if (!this.#hasLeft) reporter.recordMessage(`live media: ${error}`)
  }

  #drop(how: LiveDrop) {
    if (how === 'network' || how === 'ended') this.#stopWaiting()
    if (!this.#hasLeft) this.#drops.tell(how)
  }

  #look() {
    const shown = new Map<string, RoomVideo>()
    // A member who comes from another device is there twice for a moment.
    for (const other of this.#room?.others ?? []) if (other.video) shown.set(memberOf(other.id), other.video)
    const host = this.#hostId === undefined ? this.#camera.video : shown.get(this.#hostId)
    if (this.#hostId !== undefined) shown.delete(this.#hostId)
    const own = this.#camera.video
    if (this.#guestId !== undefined && own) shown.set(this.#guestId, own)
    const videos: LiveVideos = present({
      host,
      guests: Object.fromEntries(shown),
      isStill: this.#isStill || undefined,
    })
    const before = this.#videos
    const names = new Set([...Object.keys(videos.guests), ...Object.keys(before.guests)])
    if (
      videos.isStill === before.isStill &&
      sameMembers(videos.host, before.host) &&
      [...names].every(id => sameMembers(videos.guests[id], before.guests[id]))
    )
      return
    this.#videos = videos
    this.#views.tell()
  }
}
