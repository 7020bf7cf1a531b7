/*
 * Takes sound out of MP4 videos and lays other sound under them, by copying encoded packets into a
 * new file without encoding anything again. Both exported functions open their input in memory,
 * start an output once its tracks are added, copy, and finalize. Only after that does the target
 * hold the finished bytes.
 */
import { readFile } from 'node:fs/promises'
import {
  BufferSource,
  BufferTarget,
  EncodedAudioPacketSource,
  EncodedPacketSink,
  EncodedVideoPacketSource,
  Input,
  type InputAudioTrack,
  type InputVideoTrack,
  MP4,
  Mp4OutputFormat,
  Output,
} from 'mediabunny'

const open = (content: Uint8Array<ArrayBuffer>) =>
  new Input({ source: new BufferSource(content), formats: [MP4] })

const begin = () =>
  new Output({ format: new Mp4OutputFormat({ fastStart: 'in-memory' }), target: new BufferTarget() })

async function configOf(track: InputAudioTrack | InputVideoTrack) {
  // The cast to both kinds of configuration lets one helper serve sound and pictures alike.
  return { decoderConfig: (await track.getDecoderConfig()) as AudioDecoderConfig & VideoDecoderConfig }
}

async function copySound(track: InputAudioTrack, source: EncodedAudioPacketSource) {
  const config = await configOf(track)
  for await (const packet of new EncodedPacketSink(track).packets()) await source.add(packet, config)
  // Closing tells the output that this track is complete.
  source.close()
}

/** What sounds in a video, as a file of its own; undefined for a silent one. */
export async function soundOf(video: Uint8Array<ArrayBuffer>) {
  const track = await open(video).getPrimaryAudioTrack()
  const codec = await track?.getCodec()
  if (!track || !codec) return undefined
  const output = begin()
  const source = new EncodedAudioPacketSource(codec)
  output.addAudioTrack(source)
  await output.start()
  await copySound(track, source)
  await output.finalize()
  // The duration comes in seconds: 12.3456 becomes 12,346 ms. Even the shortest sound counts as 1
  // ms, never as 0.
  return {
    content: Buffer.from(output.target.buffer!),
    durationMs: Math.max(1, Math.round(1000 * (await track.computeDuration()))),
  }
}

/** A clip that goes by so often, with a tune under it instead of its own sound. */
export async function withTune(clip: string, rounds: number, tune: string): Promise<Buffer> {
  const [video, audio] = await Promise.all([
    open(new Uint8Array(await readFile(clip))).getPrimaryVideoTrack(),
    open(new Uint8Array(await readFile(tune))).getPrimaryAudioTrack(),
  ])
  const output = begin()
  // Packets are copied as they are, so the clip must already hold AVC pictures and the tune AAC
  // sound.
  const [pictures, sound] = [new EncodedVideoPacketSource('avc'), new EncodedAudioPacketSource('aac')]
  output.addVideoTrack(pictures)
  output.addAudioTrack(sound)
  await output.start()
  const length = await video!.computeDuration()
  const config = await configOf(video!)
  const copyPictures = async () => {
    // Each round reads the clip from its beginning and shifts the timestamps by the rounds before
    // it: with a clip of 2 seconds, the packet at 0.5 lands at 4.5 in the third round.
    for (let round = 0; round < rounds; round++)
      for await (const packet of new EncodedPacketSink(video!).packets())
        await pictures.add(packet.clone({ timestamp: packet.timestamp + round * length }), config)
    pictures.close()
  }
  // Both tracks are filled side by side, and both must be closed before the output is finalized.
  await Promise.all([copyPictures(), copySound(audio!, sound)])
  await output.finalize()
  return Buffer.from(output.target.buffer!)
}
