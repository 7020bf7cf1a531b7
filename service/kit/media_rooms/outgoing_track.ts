import { randomInt } from 'node:crypto'
import { VideoQuality } from '@livekit/protocol'
import type { IncomingStream } from './incoming_stream'
import type { Wire } from './media_peer'
import type { PublishedTrack } from './published_track'
import { isNewer, vp8Descriptor } from './rtp'
import type { Codec } from './sdp'

/** How many packets can be sent again. */
const keptPackets = 1024

/** A published track as one member gets it: one source, numbered without gaps whatever size of the picture it takes. */
export class OutgoingTrack {
  readonly source = randomInt(2, 2 ** 32 - 1)
  /** The media section that carries it, once there is one. */
  mid: string | undefined
  payloadFor: (codec: Codec) => number | undefined = () => undefined
  size: number = VideoQuality.HIGH
  isPaused = false
  #current: IncomingStream | undefined
  #wanted: IncomingStream | undefined
  #number = randomInt(30_000)
  #time = randomInt(2 ** 31)
  #sentAt = 0
  /** What to add to the numbers of the incoming stream, so that the outgoing ones have no gaps. */
  #shift = { number: 0, time: 0, picture: 0, baseLayer: 0 }
  #picture = 0
  #baseLayer = 0
  readonly #sent: Buffer[] = []
  #packets = 0
  #octets = 0

  constructor(
    readonly track: PublishedTrack,
    private readonly wire: Wire,
  ) {
    track.copies.add(this)
  }

  close() {
    this.track.copies.delete(this)
  }

  /** Whoever is not connected yet would lose the key frame, and wait long for the next one. */
  get #isReady() {
    return this.mid !== undefined && !this.isPaused && this.wire.isConnected
  }

  /** Changes to the wanted size, which begins with its next key frame. */
  steer() {
    this.#wanted = this.track.streamOf(this.size)
    if (this.#isReady && this.track.isVideo && this.#wanted !== this.#current) this.#wanted?.askForKeyFrame()
  }

  /** After a pause the other side still shows an old picture: it needs a key frame. */
  restart() {
    this.#current = undefined
    this.steer()
  }

  askForKeyFrame() {
    const stream = this.#current ?? this.#wanted
    stream?.askForKeyFrame()
  }

  forward(stream: IncomingStream, packet: Buffer, payload: Buffer, codec: Codec, mayBegin: boolean) {
    if (!this.#isReady) return
    const payloadType = this.payloadFor(codec)
    if (payloadType === undefined) return
    const isSwitch = this.#current !== stream
    if (isSwitch) {
      if (!this.#wanted) this.steer()
      if (stream !== this.#wanted || !mayBegin) return
      this.#follow(stream, packet)
    }
    const number = (packet.readUInt16BE(2) + this.#shift.number) & 0xffff
    const time = (packet.readUInt32BE(4) + this.#shift.time) >>> 0
    const out = Buffer.allocUnsafe(12 + payload.length)
    out[0] = 0x80 | (packet[0]! & 0x20)
    out[1] = (packet[1]! & 0x80) | payloadType
    out.writeUInt16BE(number, 2)
    out.writeUInt32BE(time, 4)
    out.writeUInt32BE(this.source, 8)
    payload.copy(out, 12)
    if (codec.name === 'vp8' && payload.length > 0) this.#numberPicture(out.subarray(12), isSwitch)
    if (isSwitch || isNewer(number, this.#number)) {
      this.#number = number
      this.#time = time
      this.#sentAt = Date.now()
    }
    this.#sent[number % keptPackets] = out
    this.#packets++
    this.#octets += payload.length
    this.wire.sendRtp(out)
  }

  #follow(stream: IncomingStream, packet: Buffer) {
    const elapsedMs = this.#sentAt ? Math.max(1, Date.now() - this.#sentAt) : 0
    const time = this.#time + elapsedMs * (this.track.isVideo ? 90 : 48)
    this.#current = stream
    this.#shift.number = this.#number + 1 - packet.readUInt16BE(2)
    this.#shift.time = time - packet.readUInt32BE(4)
  }

  /** VP8 counts its pictures itself, and a decoder waits for those that seem to be missing. */
  #numberPicture(payload: Buffer, isSwitch: boolean) {
    const { pictureAt, baseLayerAt } = vp8Descriptor(payload)
    if (pictureAt && payload[pictureAt]! & 0x80) {
      const picture = payload.readUInt16BE(pictureAt) & 0x7fff
      if (isSwitch) this.#shift.picture = this.#picture + 1 - picture
      this.#picture = (picture + this.#shift.picture) & 0x7fff
      payload.writeUInt16BE(0x8000 | this.#picture, pictureAt)
    }
    if (baseLayerAt) {
      if (isSwitch) this.#shift.baseLayer = this.#baseLayer + 1 - payload[baseLayerAt]!
      this.#baseLayer = payload[baseLayerAt] = (payload[baseLayerAt]! + this.#shift.baseLayer) & 0xff
    }
  }

  resend(numbers: number[]) {
    for (const number of numbers) {
      const packet = this.#sent[number % keptPackets]
      if (packet?.readUInt16BE(2) === number) this.wire.sendRtp(packet)
    }
  }

  /** Keeps sound and picture in step: the publisher's clock, with this track's numbering. */
  tellClock(stream: IncomingStream, report: Buffer) {
    if (stream !== this.#current) return
    const out = Buffer.from(report)
    out[0] = 0x80
    out.writeUInt16BE(6, 2)
    out.writeUInt32BE(this.source, 4)
    out.writeUInt32BE((report.readUInt32BE(16) + this.#shift.time) >>> 0, 16)
    out.writeUInt32BE(this.#packets, 20)
    out.writeUInt32BE(this.#octets >>> 0, 24)
    this.wire.sendRtcp(out)
  }
}
