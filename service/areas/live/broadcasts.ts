import { MediaRooms } from '../../kit/media_rooms/media_rooms'
import type { Source } from '../../kit/media_rooms/pass'
import { datedId } from '../../kit/random'
import { Refusal } from '../../kit/refusal'
import type { World } from '../../world'
import type { Holder } from '../accounts/logins'
import { Sanctions } from '../moderation/sanctions'
import { type Stream, Streams } from './streams'

/** A phone of a host, on its way into the media room or there. */
interface Device extends Holder {
  readonly id: string
  /** A device that comes later takes the stream over once it is ready. Until then the earlier one is on air. */
  state: 'coming' | 'counting' | 'replaced'
  readonly preparedUntil: number
}

const missingBeats = 3.5

/** What hosts send, by whichever of their phones, and how long a stream waits for them. */
export class Broadcasts {
  hostAwayMs = 5 * 60_000
  preparationMs = 60_000
  readonly #streams: Streams
  readonly #rooms: MediaRooms
  readonly #devices = new Map<Stream, Device[]>()
  readonly #patience = new Map<Stream, NodeJS.Timeout>()

  constructor(private readonly world: World) {
    this.#streams = world.part(Streams)
    this.#rooms = world.part(MediaRooms)
    // A phone whose login is over cannot come back, so its stream does not wait for it.
    world.news.on('loginEnded', ({ loginId }) => {
      for (const [stream, devices] of this.#devices)
        for (const each of devices) if (each.loginId === loginId) this.end(stream, each.id)
    })
    this.#streams.news.on('ended', stream => {
      clearTimeout(this.#patience.get(stream))
      this.#patience.delete(stream)
      this.#devices.delete(stream)
      // The room goes last: a phone that heard of this before the end of the stream would believe in a lost line.
      setTimeout(() => this.#rooms.deleteRoom(stream.id), 1000).unref()
    })
  }

  /** Begins a stream, or goes on with the one that still waits for this host. */
  start(host: Holder, title: string, visibility: Stream['visibility']) {
    const { memberId: hostId } = host
    this.world.part(Sanctions).check(hostId, 'STREAM_BAN')
    if (visibility === 'INVITE_ONLY' && !this.world.members.get(hostId).hasTavoPlus)
      throw new Refusal(409, 'tavo_plus_required')
    const waiting = this.#streams.runningOf(hostId)
    const stream = waiting ?? this.#make(hostId, title, visibility)
    return { stream, connection: this.#connect(stream, host), resumed: waiting?.startedAt !== undefined }
  }

  #make(hostId: string, title: string, visibility: Stream['visibility']): Stream {
    const now = Date.now()
    const stream: Stream = {
      ...{ id: datedId(now), hostId, title, visibility, invitedIds: new Set<string>(), createdAt: now },
      ...{
        guestIds: [],
        titleRevision: 1,
        previewId: null,
        previewRevision: 1,
        banner: null,
        bannerRevision: 1,
      },
      ...{ crowd: 0, peakViewers: 0, giftPoints: 0, microphoneOn: true },
    }
    this.#streams.add(stream)
    return stream
  }

  #connect(stream: Stream, { memberId, loginId }: Holder) {
    const devices = this.#devices.get(stream) ?? []
    const device: Device = {
      id: crypto.randomUUID(),
      ...{ memberId, loginId },
      state: 'coming',
      preparedUntil: Date.now() + this.preparationMs,
    }
    this.#devices.set(stream, [...devices, device])
    this.#wait(stream)
    const token = this.#rooms.token(stream.id, nameOf(device), ['camera', 'microphone'])
    const replacing = devices.some(each => each.state === 'counting')
    return { url: this.#rooms.url, token, connectionId: device.id, replacing }
  }

  /** For a host whose phone has lost the media room. */
  rejoin(host: Holder, stream: Stream, connectionId: string | undefined) {
    if (stream.endedAt) throw new Refusal(409, 'stream_ended')
    if (connectionId === undefined) throw new Refusal(409, 'live_hosting')
    const known = this.#find(stream, connectionId)
    if (!known || known.state === 'replaced') throw new Refusal(409, 'live_elsewhere')
    return this.#connect(stream, host)
  }

  /** Puts the stream on air once the picture of this device has arrived. */
  ready(stream: Stream, connectionId: string) {
    if (stream.endedAt) return
    const device = this.#alive(stream, connectionId)
    if (device.state === 'coming' && device.preparedUntil <= Date.now()) {
      this.#drop(stream, device)
      throw new Refusal(409, 'live_preparation_expired')
    }
    if (!this.#sourcesOf(stream, device).includes('camera')) return
    const others = this.#devices.get(stream)!.filter(each => each !== device && each.state === 'counting')
    device.state = 'counting'
    for (const each of others) {
      each.state = 'replaced'
      this.#rooms.remove(stream.id, nameOf(each))
    }
    this.#streams.start(stream)
  }

  /** Notes that the device is there, and says whether its camera and microphone arrive. */
  heartbeat(stream: Stream, connectionId: string | null): Source[] {
    if (stream.endedAt) return []
    return this.#sourcesOf(stream, this.#alive(stream, connectionId))
  }

  #sourcesOf({ id }: Stream, device: Device) {
    return this.#rooms
      .published(id)
      .flatMap(({ member, source }) => (member === nameOf(device) ? source : []))
  }

  #alive(stream: Stream, connectionId: string | null): Device {
    const device = this.#find(stream, connectionId)
    if (!device || device.state === 'replaced') throw new Refusal(409, 'live_elsewhere')
    this.#wait(stream)
    return device
  }

  /** Shows a new picture of the stream. `expectedRevision`: of the picture that it replaces. */
  setPreview(stream: Stream, connectionId: string, mediaId: string, expectedRevision: number) {
    if (stream.endedAt) throw new Refusal(409, 'stream_ended')
    this.#alive(stream, connectionId)
    if (expectedRevision !== stream.previewRevision) throw new Refusal(409, 'live_preview_changed')
    this.#streams.setPreview(stream, mediaId)
  }

  /** The device that is on air ends the stream; any other one only leaves it. */
  end(stream: Stream, connectionId: string | null) {
    const device = this.#find(stream, connectionId)
    if (!device || stream.endedAt) return
    const isOnAir = this.#devices.get(stream)!.some(each => each.state === 'counting')
    if (device.state === 'counting' || !isOnAir) this.#streams.end(stream)
    else this.#drop(stream, device)
  }

  abandon(stream: Stream, connectionId: string) {
    const device = this.#find(stream, connectionId)
    if (device) this.#drop(stream, device)
  }

  #drop(stream: Stream, device: Device) {
    this.#devices.set(
      stream,
      this.#devices.get(stream)!.filter(each => each !== device),
    )
    this.#rooms.remove(stream.id, nameOf(device))
  }

  /** Without an id: the device that is on air. */
  #find(stream: Stream, connectionId: string | null) {
    return this.#devices
      .get(stream)
      ?.find(each => (connectionId === null ? each.state === 'counting' : each.id === connectionId))
  }

  #wait(stream: Stream) {
    clearTimeout(this.#patience.get(stream))
    const { heartbeatIntervalMs } = this.world.config.rules.live
    const patience = heartbeatIntervalMs * missingBeats + this.hostAwayMs
    this.#patience.set(
      stream,
      setTimeout(() => this.#streams.end(stream), patience),
    )
  }

  close() {
    for (const each of this.#patience.values()) clearTimeout(each)
  }
}

const nameOf = ({ memberId, id }: Device) => `${memberId}:${id}`
