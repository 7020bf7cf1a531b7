/*
 * Chooses how a finished film gets its sound and feeds that sound into a mediabunny source.
 * `soundFor` settles on silence, a copy of the packets or a new mix. The last two come back as a
 * source with a `run` that fills it and then closes it, so mixing and encoding begin only when
 * `run` is called.
 */
import {
  AudioSample,
  AudioSampleSource,
  type AudioSource,
  EncodedAudioPacketSource,
  EncodedPacketSink,
  type Input,
  type InputAudioTrack,
  Quality,
} from 'mediabunny'
import { cutSound, excerptOf, soundIn } from './cut_sound'
import { soundRate } from './excerpt'
import type { FilmEdit } from './film_edit'
import type { MixOrder } from './film_jobs'
import { FilmProblem } from './film_problem'
import type { MixedSound } from './mix'

const soundQuality = new Quality({ bitrate: 128_000 })
/** How many moments an AAC packet holds. */
const packetLength = 1024

export interface Sound {
  readonly source: AudioSource
  /** Puts the whole sound into its source. */
  run(): Promise<void>
}

/** Undefined when the finished film is silent. */
export async function soundFor(
  input: Input,
  edit: FilmEdit,
  mix: (order: MixOrder) => Promise<MixedSound>,
): Promise<Sound | undefined> {
  // At volume 0 the film is not searched for sound at all, and its own part of a mix stays
  // undefined.
  const track = edit.volume > 0 ? await soundIn(input) : undefined
  if (!track && !edit.added) return undefined
  // Packets can be copied only as they are: volume 0.5 or an added sound changes the samples and
  // needs a mix.
  if (track && !edit.added && edit.volume === 1 && (await track.getCodec()) === 'aac')
    return copied(track, edit)
  return mixed(async () =>
    mix({
      own: track ? await excerptOf(track, edit) : undefined,
      added: edit.added && (await cutSound(edit.added.sound, edit.added)),
    }),
  )
}

/** Copies a sound that nobody has changed and that every phone plays. */
function copied(track: InputAudioTrack, edit: FilmEdit): Sound {
  const source = new EncodedAudioPacketSource('aac')
  // Edits count in microseconds, mediabunny in seconds: a start of 2_500_000 becomes 2.5.
  const [start, end] = [edit.start / 1e6, edit.end / 1e6]
  return {
    source,
    async run() {
      const packets = new EncodedPacketSink(track)
      const decoderConfig = await track.getDecoderConfig()
      const about = decoderConfig ? { decoderConfig } : {}
      // When the start lies before the first packet there is none to find, and copying begins with
      // the first.
      const first = (await packets.getPacket(start)) ?? (await packets.getFirstPacket()) ?? undefined
      for await (const packet of packets.packets(first)) {
        // Never longer than the pictures.
        if (packet.timestamp + packet.duration > end + 1e-6) break
        // With a start of 2.5, a packet at 2.6 moves to 0.1.
        await source.add(packet.clone({ timestamp: packet.timestamp - start }), about)
      }
      source.close()
    },
  }
}

function mixed(mix: () => Promise<MixedSound>): Sound {
  const source = new AudioSampleSource({ codec: 'aac', quality: soundQuality })
  return {
    source,
    async run() {
      // An encoder of our own, since many phones have none. It is large, so it is loaded only when it is needed.
      const encoder = import('@mediabunny/aac-encoder').catch(() => {
        throw new FilmProblem('notLoaded')
      })
      // Mixing and loading run side by side. The encoder must be registered before the first
      // sample reaches the source.
      const [{ channels }, { registerAacEncoder }] = await Promise.all([mix(), encoder])
      registerAacEncoder()
      // Whole packets only: 48_500 moments become 47 × 1024 = 48_128. Fewer than 1024 give no
      // sample at all.
      const length = channels[0]!.length - (channels[0]!.length % packetLength)
      for (let at = 0; at < length; at += soundRate) {
        const size = Math.min(soundRate, length - at)
        // Planar: the whole piece of the first channel, then that of the next.
        const data = new Float32Array(size * channels.length)
        for (const [index, channel] of channels.entries())
          data.set(channel.subarray(at, at + size), index * size)
        const sample = new AudioSample({
          data,
          format: 'f32-planar',
          numberOfChannels: channels.length,
          sampleRate: soundRate,
          timestamp: at / soundRate,
        })
        await source.add(sample)
        // Frees the sample's memory at once, but only after the source has taken it.
        sample.close()
      }
      source.close()
    },
  }
}
