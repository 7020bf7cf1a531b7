/*
 * Keeps the tracks of one participant from announcement to withdrawal and leads their packets to
 * them. An announced track waits until an offer brings a section for it; only then does it become
 * a published track and the owner is told through the callback. Incoming packets are matched by
 * source id, and a source not yet known is recognised by its header extensions. Reports and
 * repeated requests go back to the sender over the wire.
 */
import { randomBytes } from 'node:crypto'
import { type AddTrackRequest, TrackInfo, TrackType } from '@livekit/protocol'
import { IncomingStream } from './incoming_stream'
import type { Wire } from './media_peer'
import { PublishedTrack } from './published_track'
import { bitrateAllowed, received } from './rtcp'
import { extensionsOf } from './rtp'
import type { Section } from './sdp'

/** Told to every sender: this machine carries more than any phone gives. */
const bitsPerSecond = 8_000_000

/** The sizes of a picture, as the client names them. */
const sizes = ['q', 'h', 'f']

export const makeId = (prefix: string) => prefix + randomBytes(6).toString('hex')

/** What one participant sends. */
export class Publishing {
  readonly tracks = new Map<string, PublishedTrack>()
  /** Tracks that were announced, but for which no offer has brought a media section yet. */
  #announced: { names: string[]; info: TrackInfo }[] = []
  /**
   * The streams of all tracks together, so that a packet is matched without a search through the
   * tracks. It has to change along with each track's own streams, as #addStream and withdraw see
   * to.
   */
  readonly #streams = new Map<number, { track: PublishedTrack; stream: IncomingStream }>()

  constructor(
    private readonly publisherId: string,
    private readonly wire: Wire,
    private readonly changed: (track: PublishedTrack, isThere: boolean) => void,
  ) {}

  announce(request: AddTrackRequest): TrackInfo {
    const { cid, type, source, name, muted, width, height, layers, stream, simulcastCodecs } = request
    const isAudio = type === TrackType.AUDIO
    const info = new TrackInfo({
      ...{ sid: makeId('TR_'), type, source, name, muted, width, height, layers, stream },
      simulcast: layers.length > 1,
      mimeType: isAudio ? 'audio/opus' : `video/${simulcastCodecs[0]?.codec || 'vp8'}`,
    })
    // The ids of further codecs count as names too, so a section that carries any of them finds
    // this announcement.
    this.#announced.push({ names: [cid, ...simulcastCodecs.map(each => each.cid)], info })
    return info
  }

  infoOf(id: string): TrackInfo | undefined {
    return this.tracks.get(id)?.info ?? this.#announced.find(each => each.info.sid === id)?.info
  }

  /** Takes up what the sections of an offer send, and lets go of what they send no more. */
  follow(sections: readonly Section[]) {
    // A section that stays in the offer but stops sending loses its track, just like one that is
    // gone. Data channels carry no track.
    const sending = sections.filter(each => each.sends && !each.isStopped && each.kind !== 'application')
    for (const track of [...this.tracks.values()])
      if (!sending.some(each => each.mid === track.section.mid)) this.withdraw(track)
    for (const section of sending) if (!this.trackIn(section)) this.#takeUp(section)
  }

  #takeUp(section: Section) {
    const type = section.kind === 'video' ? TrackType.VIDEO : TrackType.AUDIO
    // A section without a track's id belongs to the oldest announced track of its kind.
    const announced = this.#announced.find(({ names, info }) =>
      section.trackId ? names.includes(section.trackId) : info.type === type,
    )
    // Nothing is kept of a section without an announcement. As it has no track, the next offer
    // tries it again.
    if (!announced) return
    this.#announced = this.#announced.filter(each => each !== announced)
    const { info } = announced
    // This is the same object that announce returned, so whoever holds it sees the section's id as
    // well.
    info.mid = section.mid
    const track = new PublishedTrack(info, this.publisherId, section)
    this.tracks.set(info.sid, track)
    for (const source of section.sources) this.#addStream(track, source, 0)
    this.changed(track, true)
  }

  withdraw(track: PublishedTrack) {
    // The track leaves both maps before the callback runs, so whoever then looks through the
    // tracks no longer finds it.
    this.tracks.delete(track.info.sid)
    for (const source of track.streams.keys()) this.#streams.delete(source)
    this.changed(track, false)
  }

  trackIn({ mid }: Section) {
    return [...this.tracks.values()].find(each => each.section.mid === mid)
  }

  #addStream(track: PublishedTrack, source: number, size: number) {
    const stream = new IncomingStream(source, size, this.wire)
    track.streams.set(source, stream)
    this.#streams.set(source, { track, stream })
    return { track, stream }
  }

  receive(packet: Buffer) {
    const source = packet.readUInt32BE(8)
    // Packets that neither way can place are dropped without an error.
    const { track, stream } = this.#streams.get(source) ?? this.#recognise(packet, source) ?? {}
    if (stream) track?.receive(stream, packet)
  }

  /** The first packets of a picture in several sizes name their section and size. */
  #recognise(packet: Buffer, source: number) {
    const extensions = extensionsOf(packet)
    for (const track of this.tracks.values()) {
      const { mid, midExtension, sizeExtension } = track.section
      if (extensions.get(midExtension) !== mid) continue
      // The place in the list is the size: 'h' gives 1 and 'f' gives 2. A name that is not in the
      // list counts as the smallest, 0. From now on the source id alone is enough.
      return this.#addStream(track, source, Math.max(0, sizes.indexOf(extensions.get(sizeExtension) ?? '')))
    }
    return undefined
  }

  passOnClock(source: number, report: Buffer) {
    const { track, stream } = this.#streams.get(source) ?? {}
    if (!track || !stream) return
    stream.noteClock(report)
    for (const copy of track.copies) copy.tellClock(stream, report)
  }

  askAgain() {
    for (const { stream } of this.#streams.values()) stream.askAgain()
  }

  report() {
    const streams = Array.from(this.#streams.values(), each => each.stream)
    if (streams.length === 0) return
    // A receiver report counts its blocks in five bits, so it holds 31 at most. Streams that have
    // had no packet yet are left out here, but the allowed bitrate still names them.
    const heard = streams.filter(each => each.lastPacketAt).slice(0, 31)
    const sources = streams.map(each => each.source)
    this.wire.sendRtcp(
      Buffer.concat([received(heard.map(each => each.report())), bitrateAllowed(sources, bitsPerSecond)]),
    )
  }
}
