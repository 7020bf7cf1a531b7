import {
  ADTS,
  AdtsOutputFormat,
  type AudioCodec,
  BlobSource,
  BufferTarget,
  Conversion,
  EncodedAudioPacketSource,
  EncodedPacketSink,
  FLAC,
  FlacOutputFormat,
  Input,
  type InputAudioTrack,
  MATROSKA,
  MP3,
  MP4,
  Mp3OutputFormat,
  OGG,
  Output,
  type OutputFormat,
  QTFF,
  WAVE,
  WavOutputFormat,
  WEBM,
  WebMOutputFormat,
} from 'mediabunny'
import type { SoundExcerpt } from './excerpt'
import type { Span } from './film_edit'

/** The first packets of a stretch sound only together with those before them. */
const runUp = 0.1

const inputs = [MP4, QTFF, WEBM, MATROSKA, MP3, WAVE, OGG, ADTS, FLAC]

/** The kind of file in which phones read packets of a codec. */
const formats: Partial<Record<AudioCodec, () => OutputFormat>> = {
  aac: () => new AdtsOutputFormat(),
  flac: () => new FlacOutputFormat(),
  mp3: () => new Mp3OutputFormat({ xingHeader: false }),
  opus: () => new WebMOutputFormat(),
  vorbis: () => new WebMOutputFormat(),
}

/** The sound track of a film or another file. Some have an empty one, which counts as none. */
export async function soundIn(input: Input): Promise<InputAudioTrack | undefined> {
  const track = await input.getPrimaryAudioTrack()
  return track && (await track.getFirstTimestampOrNull()) !== null ? track : undefined
}

const open = (file: Blob) => soundIn(new Input({ source: new BlobSource(file), formats: inputs }))

/** How long the sound of a file goes on, in whole microseconds; undefined when nothing sounds. */
export async function durationOf(file: Blob): Promise<number | undefined> {
  const track = await open(file)
  if (!track) return undefined
  // Only some files tell their length without being read to the end.
  const seconds =
    (await track.getDurationFromMetadata()) ?? (await track.computeDuration({ metadataOnly: true }))
  return Math.floor(seconds * 1e6)
}

/** A small file with a piece of what sounds in a film or another file; undefined when nothing does. */
export async function cutSound(file: Blob, span: Span): Promise<SoundExcerpt | undefined> {
  const track = await open(file)
  return track ? excerptOf(track, span) : undefined
}

/** Copies packets as they are: no phone needs to know how to play them one by one, and a long song costs nothing. */
export async function excerptOf(track: InputAudioTrack, span: Span): Promise<SoundExcerpt> {
  const [start, end] = [span.start / 1e6, span.end / 1e6]
  const length = end - start
  const codec = await track.getCodec()
  const target = new BufferTarget()
  const format = codec && formats[codec]?.()
  if (!format) {
    const output = new Output({ format: new WavOutputFormat(), target })
    const conversion = await Conversion.init({
      input: track.input,
      output,
      trim: { start, end },
      video: { discard: true },
      audio: { codec: 'pcm-s16' },
      showWarnings: false,
    })
    await conversion.execute()
    return { file: target.buffer!, full: 0, skip: 0, length }
  }

  const output = new Output({ format, target })
  const source = new EncodedAudioPacketSource(codec)
  output.addAudioTrack(source)
  await output.start()
  const packets = new EncodedPacketSink(track)
  const decoderConfig = await track.getDecoderConfig()
  const about = decoderConfig ? { decoderConfig } : {}
  const first = (await packets.getPacket(start - runUp)) ?? (await packets.getFirstPacket())
  let full = 0
  if (first)
    for await (const packet of packets.packets(first)) {
      if (packet.timestamp >= end) break
      await source.add(packet.clone({ timestamp: packet.timestamp - first.timestamp }), about)
      full += packet.duration
    }
  source.close()
  await output.finalize()
  return { file: target.buffer!, full, skip: start - (first?.timestamp ?? start), length }
}
