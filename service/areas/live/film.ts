import { readFile } from 'node:fs/promises'
import {
  BufferSource,
  BufferTarget,
  CmafOutputFormat,
  EncodedAudioPacketSource,
  type EncodedPacket,
  EncodedPacketSink,
  EncodedVideoPacketSource,
  Input,
  type InputAudioTrack,
  type InputVideoTrack,
  MP4,
  Output,
} from 'mediabunny'

async function read(track: InputAudioTrack | InputVideoTrack) {
  const packets: EncodedPacket[] = []
  for await (const packet of new EncodedPacketSink(track).packets()) packets.push(packet)
  const decoderConfig = (await track.getDecoderConfig()) as AudioDecoderConfig & VideoDecoderConfig
  return { packets, meta: { decoderConfig } }
}

type Track = Awaited<ReturnType<typeof read>>

/** A prepared clip in pieces for playlists, each from one key frame to the next. */
export class Film {
  private constructor(
    private readonly pictures: Track,
    private readonly sound: Track,
    /** Where the pieces begin, in seconds, and where the last one ends. */
    private readonly cuts: readonly number[],
  ) {}

  static async open(path: string) {
    const content = new Uint8Array(await readFile(path))
    const input = new Input({ source: new BufferSource(content), formats: [MP4] })
    const [video, audio] = await Promise.all([input.getPrimaryVideoTrack(), input.getPrimaryAudioTrack()])
    const pictures = await read(video!)
    const keys = pictures.packets.filter(each => each.type === 'key')
    const cuts = [...keys.map(each => each.timestamp), await video!.computeDuration()]
    return new Film(pictures, await read(audio!), cuts)
  }

  get codecs() {
    return [this.pictures, this.sound].map(each => each.meta.decoderConfig.codec).join()
  }

  /** The number of pieces. */
  get length() {
    return this.cuts.length - 1
  }

  get pieceSeconds() {
    return this.cuts[1]!
  }

  /**
   * Numbers count on after the last piece: the film begins again, but its times go on. Times count from the piece at
   * which a viewer has joined: some players draw nothing of what begins late.
   */
  async piece(number: number, joinedAt: number) {
    const [from, to] = this.cuts.slice(number % this.length) as [number, number]
    // The first sound lies a little before the first picture, and no time may be below zero.
    const lead = Math.max(0, -this.sound.packets[0]!.timestamp)
    const passed = Math.floor(number / this.length) * this.cuts.at(-1)! - joinedAt * this.pieceSeconds + lead
    const [head, target] = [new BufferTarget(), new BufferTarget()]
    const output = new Output({ format: new CmafOutputFormat(), target, initTarget: head })
    const [pictures, sound] = [new EncodedVideoPacketSource('avc'), new EncodedAudioPacketSource('aac')]
    output.addVideoTrack(pictures)
    output.addAudioTrack(sound)
    await output.start()

    const later = (packet: EncodedPacket) => packet.clone({ timestamp: packet.timestamp + passed })
    const begin = this.pictures.packets.findIndex(each => each.timestamp === from)
    const end = this.pictures.packets.findIndex(each => each.timestamp === to)
    for (const each of this.pictures.packets.slice(begin, end < 0 ? undefined : end))
      await pictures.add(later(each), this.pictures.meta)
    // Sound that outlasts the picture would keep players from seeing that they are at the end of the piece.
    const ends = (each: EncodedPacket) => each.timestamp + each.duration + 0.001
    for (const each of this.sound.packets)
      if (ends(each) >= from && ends(each) < to) await sound.add(later(each), this.sound.meta)
    await output.finalize()
    return { head: Buffer.from(head.buffer!), content: Buffer.from(target.buffer!) }
  }
}
