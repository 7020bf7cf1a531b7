import {
  EncodedPacketSink,
  EncodedVideoPacketSource,
  type InputVideoTrack,
  type Rotation,
  VideoSample,
  VideoSampleSink,
  VideoSampleSource,
  type VideoSource,
  type VideoTrackMetadata,
} from 'mediabunny'
import { type PhotoEdit, type Size, wholePhoto } from '../photos/photo_edit'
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
    ? encoded(track, edit, size, profile, { start, end, tell })
    : copied(track, film, { start, end, tell })
}

interface Stretch {
  readonly start: number
  readonly end: number
  readonly tell: (time: number) => void
}

/** Only what cannot be left to the encoder and to the player is drawn: that costs most of the time and memory. */
async function encoded(
  track: InputVideoTrack,
  { look, layers }: FilmEdit,
  size: Size,
  profile: object,
  { start, end, tell }: Stretch,
): Promise<Pictures> {
  const isDrawn = layers !== undefined || (await track.getFlip()) || !isOnlyTurned(look)
  const turns = (await track.getRotation()) / 90 + (look?.quarterTurns ?? 0)
  const rotation = isDrawn ? 0 : (((turns % 4) * 90) as Rotation)
  const lying = rotation % 180 === 0 ? size : { width: size.height, height: size.width }
  const source = new VideoSampleSource({
    codec: 'avc',
    quality: pictureQuality,
    ...profile,
    // Encoders make pictures as small as they are told to.
    onEncoderConfig: config => void Object.assign(config, lying),
  })
  return {
    source,
    about: { rotation },
    ...size,
    async run() {
      const painter = new FilmPainter(size, look, layers)
      let cover: Promise<Blob> | undefined
      for await (const picture of new VideoSampleSink(track).samples(start, end)) {
        const timestamp = Math.max(start, picture.timestamp) - start
        const duration = Math.min(end, picture.timestamp + picture.duration) - start - timestamp
        if (isDrawn) await painter.paint(picture)
        const next = new VideoSample(isDrawn ? frameOf(painter.picture) : picture.toVideoFrame(), {
          timestamp,
          duration,
        })
        await source.add(next)
        next.close()
        if (!cover) {
          if (!isDrawn) await painter.paint(picture)
          cover = print(painter.picture)
        }
        picture.close()
        tell(timestamp + start)
      }
      source.close()
      return cover
    },
  }
}

const frameOf = ({ data, width, height }: ImageData) =>
  new VideoFrame(data, { format: 'RGBX', codedWidth: width, codedHeight: height, timestamp: 0 })

function print(picture: ImageData) {
  const canvas = new OffscreenCanvas(picture.width, picture.height)
  canvas.getContext('2d')!.putImageData(picture, 0, 0)
  return canvas.convertToBlob({ type: 'image/jpeg', quality: 0.9 })
}

const isOnlyTurned = (look: PhotoEdit = wholePhoto) =>
  look.width === 1 && look.height === 1 && !look.flipHorizontal && !look.flipVertical && !look.colorMatrix

/** As they are: then a cut begins where a picture stands on its own. */
async function copied(track: InputVideoTrack, size: Size, { start, end, tell }: Stretch): Promise<Pictures> {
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
