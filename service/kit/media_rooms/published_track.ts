import { type TrackInfo, TrackSource, TrackType } from '@livekit/protocol'
import type { IncomingStream } from './incoming_stream'
import type { OutgoingTrack } from './outgoing_track'
import type { Source } from './pass'
import { beginsKeyFrame, headerLengthOf } from './rtp'
import type { Section } from './sdp'

/** Without a packet for so long, a size of the picture counts as no longer sent. */
const aliveMs = 1000

/** What a member sends, with everybody who gets it. */
export class PublishedTrack {
  /** By their source ids. */
  readonly streams = new Map<number, IncomingStream>()
  readonly copies = new Set<OutgoingTrack>()

  constructor(
    readonly info: TrackInfo,
    readonly publisherId: string,
    readonly section: Section,
  ) {}

  get source(): Source {
    return this.info.source === TrackSource.CAMERA ? 'camera' : 'microphone'
  }

  get isVideo() {
    return this.info.type === TrackType.VIDEO
  }

  receive(stream: IncomingStream, packet: Buffer) {
    stream.note(packet.readUInt16BE(2))
    const codec = this.section.codecs.find(each => each.payload === (packet[1]! & 127))
    if (!codec) return
    const payload = packet.subarray(headerLengthOf(packet))
    const mayBegin = !this.isVideo || beginsKeyFrame(codec.name, payload)
    for (const copy of this.copies) copy.forward(stream, packet, payload, codec, mayBegin)
  }

  /** The largest size that is sent now and not above this one, or else the smallest. */
  streamOf(size: number): IncomingStream | undefined {
    const alive = [...this.streams.values()]
      .filter(each => Date.now() - each.lastPacketAt < aliveMs)
      .sort((a, b) => b.size - a.size)
    return alive.find(each => each.size <= size) ?? alive.at(-1)
  }
}
