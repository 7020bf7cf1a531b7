import { reporter } from '@/core/errors/reporter'
import { Events } from '@/core/events'
import { present } from '@/core/json'
import type { MediaRoom, RoomListener } from '@/core/livekit/media_room'
import type { OwnMedia, ReceivingRoom } from '@/core/livekit/own_media'
import { memberOf, type RoomConnection } from '@/core/livekit/room_connection'
import type { RoomVideo } from '@/core/livekit/room_video'
import { shared } from '@/core/runs'
import { sameMembers } from '@/platform/container/same_members'
import { claimSound } from '@/platform/sound/audio_session'
import { after } from '@/platform/time/timers'
import { type LiveDrop, type LiveMedia, LiveMediaException, type LiveVideos } from '../domain/live_media'

/** What a stream needs of a `MediaRoom`. */
export type StreamRoom = ReceivingRoom &
  Pick<MediaRoom, 'others' | 'countPictures' | 'mayPublish' | 'connect' | 'leave' | 'setSound'>

/** In milliseconds: after so long, joining anew is faster than to wait for the room to come back. */
const patience = 20_000

const whyGone: readonly string[] = ['ROOM_DELETED', 'PARTICIPANT_REMOVED']

export class RoomLiveMedia implements LiveMedia {
  #room: StreamRoom | undefined
  /** The host of the stream, for who watches it. Undefined on the host's own phone. */
  #hostId: string | undefined
  /** What the member sends: as the host, or as a guest on stage, who is then known by their id. */
  #own: OwnMedia | undefined
  #guestId: string | undefined
  #stopLooking = () => {}
  #stopSending = () => {}
  #isHeard = true
  #hasLeft = false
  #endSound = () => {}
  #stopWaiting = () => {}
  #isStill = false
  #videos: LiveVideos = { guests: {} }
  readonly #drops = new Events<LiveDrop>()
  readonly #views = new Events<void>()

  constructor(private readonly openRoom: (listener: RoomListener) => Promise<StreamRoom>) {}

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

  show(own: OwnMedia) {
    this.#claim('play-and-record')
    this.#follow(own)
  }

  publish(connection: RoomConnection) {
    return this.#try(async () => {
      const own = this.#own!
      await this.leaveRoom()
      this.#stay()
      // Phones stop the camera of a page that nobody sees.
      if (!own.cameraOn) await own.setCamera(true)
      const room = await this.#enter(connection)
      this.#stay()
      this.#stopSending = own.sendTo(room)
      await own.sent('camera')
      // If the stream was left meanwhile, the microphone must not open any more.
      this.#stay()
      // Whoever can't be heard can still be seen.
      await own.openMicrophone().catch(() => own.losses.tell('microphone'))
      await own.sent('microphone')
    })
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

  goOnAir(guestId: string, own: OwnMedia) {
    this.#guestId = guestId
    this.show(own)
    return this.#try(async () => {
      const room = this.#room
      if (!room) throw new LiveMediaException('not in the room')
      this.#stopSending = own.sendTo(room)
      await Promise.all([room.mayPublish(patience), own.openMicrophone(), own.openCamera()])
      // Awaited, since guests see their own picture already: if the others don't get it, this must fail.
      await Promise.all([own.sent('microphone'), own.sent('camera')])
    })
  }

  leaveAir() {
    this.#letGo()
    if (!this.#hasLeft) this.#claim('playback')
  }

  leave() {
    this.#hasLeft = true
    this.#letGo()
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
    const room = await this.openRoom({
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
      return room
    } catch (error) {
      await this.leaveRoom()
      throw error
    }
  }

  readonly leaveRoom = shared(async () => {
    this.#stopWaiting()
    this.#stopSending()
    const room = this.#room
    await room?.leave()
    if (this.#room === room) this.#room = undefined
    this.#look()
  })

  #follow(own: OwnMedia) {
    this.#stopLooking()
    this.#own = own
    this.#stopLooking = own.changes.listen(() => this.#look())
    this.#look()
  }

  /** The member's devices are free at once. */
  #letGo() {
    this.#stopSending()
    this.#own?.close()
    this.#stopLooking()
    this.#own = undefined
    this.#guestId = undefined
    this.#look()
  }

  #drop(how: LiveDrop) {
    this.#stopWaiting()
    if (!this.#hasLeft) this.#drops.tell(how)
  }

  #look() {
    const shown = new Map<string, RoomVideo>()
    // A member who comes from another device is there twice for a moment.
    for (const other of this.#room?.others ?? []) if (other.video) shown.set(memberOf(other.id), other.video)
    const own = this.#own?.video
    const host = this.#hostId === undefined ? own : shown.get(this.#hostId)
    if (this.#hostId !== undefined) shown.delete(this.#hostId)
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
