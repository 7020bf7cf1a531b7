import {
  EncodedPacketSink,
  EncodedVideoPacketSource,
  type InputVideoTrack,
  VideoSample,
  VideoSampleSink,
  VideoSampleSource,
  type VideoSource,
  type VideoTrackMetadata,
} from 'mediabunny'
import { pictureQuality, profileFor } from './film_input'
import { FilmPainter } from './film_painter'
import { filmSize } from './film_size'
import { type FilmEdit, FilmProblem } from './films'

/** The pictures of the finished film. */
export interface Pictures {
  readonly source: VideoSource
  readonly about: VideoTrackMetadata
  readonly width: number
  readonly height: number
  /** Puts them into their source, and gives the first one, if it can be drawn. */
  run(): Promise<Blob | undefined>
}

const rounding = 1e-6

export async function picturesFor(
  track: InputVideoTrack,
  edit: FilmEdit,
  onProgress: (fraction: number) => void,
): Promise<Pictures> {
  const film = { width: await track.getDisplayWidth(), height: await track.getDisplayHeight() }
  const size = filmSize(film, edit.look)
  if (!size) throw new FilmProblem('unreadable', 'TOO_SMALL')
  const profile = (await track.canDecode()) ? await profileFor(size) : undefined
  // The moments were rounded: a picture that begins there must not be taken for its neighbour.
  const [start, end] = [edit.start / 1e6 + rounding, edit.end / 1e6 - rounding]
  const tell = (time: number) => onProgress(Math.min(1, Math.max(0, (time - start) / (end - start))))
  return profile
    ? drawn(track, edit, size, profile, { start, end, tell })
    : copied(track, film, { start, end, tell })
}

interface Stretch {
  readonly start: number
  readonly end: number
  readonly tell: (time: number) => void
}

function drawn(
  track: InputVideoTrack,
  { look, layers }: FilmEdit,
  size: { width: number; height: number },
  profile: object,
  { start, end, tell }: Stretch,
): Pictures {
  const source = new VideoSampleSource({ codec: 'avc', quality: pictureQuality, ...profile })
  return {
    source,
    about: {},
    ...size,
    async run() {
      const painter = new FilmPainter(size, look, layers)
      let cover: Blob | undefined
      for await (const picture of new VideoSampleSink(track).samples(start, end)) {
        const from = Math.max(start, picture.timestamp)
        const to = Math.min(end, picture.timestamp + picture.duration)
        painter.paint(picture)
        picture.close()
        cover ??= await painter.canvas.convertToBlob({ type: 'image/jpeg', quality: 0.9 })
        const drawn = new VideoSample(painter.canvas, { timestamp: from - start, duration: to - from })
        await source.add(drawn)
        drawn.close()
        tell(to)
      }
      source.close()
      return cover
    },
  }
}

/** As they are: then a cut begins where a picture stands on its own. */
async function copied(
  track: InputVideoTrack,
  size: { width: number; height: number },
  { start, end, tell }: Stretch,
): Promise<Pictures> {
  const codec = await track.getCodec()
  // Other kinds don't play on every phone.
  if (codec !== 'avc') throw new FilmProblem('notConverted', 'CODEC_UNSUPPORTED')
  const source = new EncodedVideoPacketSource(codec)
  return {
    source,
    about: { rotation: await track.getRotation(), flip: await track.getFlip() },
    ...size,
    async run() {
      const packets = new EncodedPacketSink(track)
      const decoderConfig = await track.getDecoderConfig()
      const config = decoderConfig ? { decoderConfig } : {}
      const first = (await packets.getKeyPacket(start)) ?? (await packets.getFirstKeyPacket())
      if (!first) throw new FilmProblem('unreadable', 'NO_PICTURE')
      for await (const packet of packets.packets(first)) {
        if (packet.type === 'key' && packet.timestamp >= end) break
        // It would need pictures that are not there.
        if (packet.timestamp < first.timestamp) continue
        await source.add(packet.clone({ timestamp: packet.timestamp - first.timestamp }), config)
        tell(packet.timestamp)
      }
      source.close()
      return undefined
    },
  }
}
