import type { RoomListener } from '@/core/livekit/media_room'
import { type Devices, type OwnDevice, OwnMedia } from '@/core/livekit/own_media'
import type { RoomVideo } from '@/core/livekit/room_video'
import type { CameraWish } from '@/platform/capture/devices'
import { CaptureError, LentDevice } from '@/platform/capture/lent_device'
import { FakeTrack } from '@/platform/capture/testing'
import { wait } from '@/platform/time/timers'
import { RoomLiveMedia, type StreamRoom } from './room_live_media'

/** In milliseconds: what a device or a room takes for each step. */
const step = 30

/** A media room behind a line that a test can cut. What is sent there meanwhile arrives when the line is back. */
export class FakeRoom implements StreamRoom {
  readonly #sent: { [device in OwnDevice]?: FakeTrack | undefined } = {}
  #line: 'none' | 'open' | 'cut' | 'lost' = 'none'
  #waiting: (() => void)[] = []
  #isOver = false
  isHeard = true

  constructor(
    private readonly phone: FakePhone,
    readonly listener: RoomListener,
  ) {}

  get isConnected() {
    return this.#line === 'open'
  }

  get isLeft() {
    return this.#line === 'none' || this.#line === 'lost'
  }

  get others() {
    return this.isConnected ? this.phone.others : []
  }

  /** What the others see and hear: which way the camera looks, and whether there is a voice. */
  get gets() {
    const { camera, microphone } = this.#sent
    const isLive = (track?: FakeTrack) => track?.readyState === 'live' && track.enabled
    return {
      camera: isLive(camera) && camera!.getSettings().facingMode,
      microphone: isLive(microphone) === true,
    }
  }

  readonly microphone = { send: (track?: MediaStreamTrack) => this.#send('microphone', track) }
  readonly camera = { send: (track?: MediaStreamTrack) => this.#send('camera', track) }

  async #send(device: OwnDevice, track: MediaStreamTrack | undefined) {
    while (this.#line === 'cut') await new Promise<void>(settle => this.#waiting.push(settle))
    if (this.isLeft) throw new Error('There is no room any more')
    if (track && !this.phone.letsSend) throw new Error('not here')
    this.#sent[device] = track as unknown as FakeTrack | undefined
  }

  async mayPublish(within: number) {
    if (this.phone.letsSend) return
    await wait(within)
    throw new Error('not here')
  }

  async connect() {
    await wait(step)
    if (this.#isOver) throw new Error('left')
    if (this.phone.fault() !== 'room') return this.#become('open')
    this.listener.lost('UNKNOWN_REASON')
    throw new Error('no way in')
  }

  async leave() {
    this.#isOver = true
    this.#become('none')
  }

  setSound(on: boolean) {
    this.isHeard = on
  }

  countPictures = async () => undefined

  /** The line is gone, and the room is still there. */
  cut() {
    if (!this.isConnected) return
    this.#become('cut')
    this.listener.reconnecting()
  }

  mend() {
    if (this.#line !== 'cut') return
    this.#become('open')
    this.listener.reconnected()
  }

  lose(why = 'UNKNOWN_REASON') {
    if (this.isLeft) return
    this.#become('lost')
    this.listener.lost(why)
  }

  #become(line: 'none' | 'open' | 'cut' | 'lost') {
    this.#line = line
    for (const settle of this.#waiting.splice(0)) settle()
  }
}

/** A phone with a camera on each side, and rooms that let its owner in. */
export class FakePhone {
  readonly rooms: FakeRoom[] = []
  readonly tracks: FakeTrack[] = []
  /** In milliseconds. */
  readonly takes = { audio: step, video: step }
  /** Nothing opens. */
  isRefused = false
  /** The service lets the member be seen and heard. */
  letsSend = true
  others: { id: string; isAway: boolean; video: RoomVideo }[] = []

  /** `fault`: what goes wrong in the next step. */
  constructor(readonly fault: () => 'room' | 'device' | undefined = () => undefined) {}

  readonly devices: Devices = {
    microphone: this.#device<'voice'>('audio'),
    camera: this.#device<CameraWish>('video'),
  }

  #device<Wish>(kind: 'audio' | 'video') {
    return new LentDevice<Wish>(async wish => {
      await wait(this.takes[kind])
      if (this.isRefused || this.fault() === 'device') throw new CaptureError('denied')
      const track = new FakeTrack(kind, typeof wish === 'string' ? wish : (wish as CameraWish).facing)
      this.tracks.push(track)
      return track.asTrack
    })
  }

  readonly makeOwn = (how?: { isSeen: boolean }) => new OwnMedia(this.devices, how)

  readonly makeMedia = async () =>
    new RoomLiveMedia(async listener => {
      const room = new FakeRoom(this, listener)
      this.rooms.push(room)
      return room
    })

  get room() {
    return this.rooms.at(-1)!
  }

  /** Which devices are open. */
  get open() {
    return this.tracks.flatMap(each => (each.readyState === 'live' ? each.kind : [])).sort()
  }

  /** Whatever is still to be given back. */
  get left() {
    return [...this.open, ...this.rooms.filter(each => !each.isLeft)]
  }

  lose(kind: 'audio' | 'video') {
    this.tracks.findLast(each => each.kind === kind)?.lose()
  }
}
