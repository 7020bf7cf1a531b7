import {
  type EncodedPacket,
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
import { needPictures } from './android_pictures'
import type { FilmEdit } from './film_edit'
import { encodingOf, pictureQuality, plainProfile } from './film_input'
import { FilmPainters } from './film_painters'
import { sizeNeeded } from './film_pixels'
import { FilmProblem } from './film_problem'

/** The pictures of the finished film. */
export interface Pictures {
  readonly source: VideoSource
  readonly about: VideoTrackMetadata
  readonly width: number
  readonly height: number
  /** Puts the pictures into their source, and gives the first one, if it can be drawn. */
  run(): Promise<Blob | undefined>
}

const rounding = 1e-6
/** How many pictures may come before one that is shown earlier. */
const mostReordered = 16

export async function picturesFor(
  track: InputVideoTrack,
  edit: FilmEdit,
  onProgress: (fraction: number) => void,
): Promise<Pictures> {
  const film = { width: await track.getDisplayWidth(), height: await track.getDisplayHeight() }
  // The moments were rounded: a picture that begins there must not be taken for its neighbour.
  const [start, end] = [edit.start / 1e6 + rounding, edit.end / 1e6 - rounding]
  let told = 0
  const tell = (time: number) => {
    const percent = Math.min(100, Math.floor((100 * (time - start)) / (end - start)))
    if (percent > told) onProgress(percent / 100)
    told = Math.max(told, percent)
  }
  const encoding = (await track.canDecode()) ? await encodingOf(film, edit.look) : undefined
  if (encoding) return encoded(track, edit, encoding, { start, end, tell })
  // A copy shows all that was painted over.
  if (edit.layers || !isUntouched(edit.look)) throw new FilmProblem('notConverted', 'CODEC_UNSUPPORTED')
  return copied(track, film, { start, end, tell })
}

interface Stretch {
  readonly start: number
  readonly end: number
  readonly tell: (time: number) => void
}

/** Encodes the pictures anew. They are drawn only if encoder and player cannot do the change: drawing costs most. */
async function encoded(
  track: InputVideoTrack,
  { look, layers }: FilmEdit,
  { size, profile }: { readonly size: Size; readonly profile: object },
  { start, end, tell }: Stretch,
): Promise<Pictures> {
  const isDrawn = layers !== undefined || (await track.getFlip()) || !isOnlyTurned(look)
  const turns = (await track.getRotation()) / 90 + (look?.quarterTurns ?? 0)
  const rotation = isDrawn ? 0 : (((turns % 4) * 90) as Rotation)
  const lying = rotation % 180 === 0 ? size : { width: size.height, height: size.width }
  const isStretched =
    !isDrawn && (lying.width > (await track.getCodedWidth()) || lying.height > (await track.getCodedHeight()))
  const source = new VideoSampleSource({
    codec: 'avc',
    quality: pictureQuality,
    // By itself it would be a profile for pictures as large as the film keeps them, and too small for these.
    ...(isStretched ? plainProfile : profile),
    // Encoders make pictures smaller by themselves when they are told a smaller size. They are to be shown in just that,
    // too: otherwise the film names the proportions from before its sides were rounded.
    onEncoderConfig: config =>
      void Object.assign(config, lying, { displayWidth: lying.width, displayHeight: lying.height }),
  })
  return {
    source,
    about: { rotation },
    ...size,
    async run() {
      const camera = { rotation: await track.getRotation(), flip: await track.getFlip() }
      needPictures(stored => sizeNeeded(stored, camera, size, look))
      const painters = isDrawn ? new FilmPainters({ size, camera, look, layers }) : undefined
      const change = async (picture: VideoSample) => {
        const timestamp = Math.max(start, picture.timestamp) - start
        const duration = Math.min(end, picture.timestamp + picture.duration) - start - timestamp
        const frame = picture.toVideoFrame()
        picture.close()
        return new VideoSample(painters ? await painters.paint(frame) : frame, { timestamp, duration })
      }
      const pictures = new VideoSampleSink(track).samples(start, end)
      let cover: Blob | undefined
      for await (const picture of inTurn(pictures, change, painters?.count ?? 1)) {
        await source.add(picture)
        cover ??= await print(picture, rotation, size)
        picture.close()
        tell(picture.timestamp + start)
      }
      source.close()
      return cover
    },
  }
}

/** Changes the items in their order, so many of them at the same time. The first failure is the one that is told. */
async function* inTurn<T, Changed>(
  items: AsyncIterable<T>,
  change: (item: T) => Promise<Changed>,
  count: number,
) {
  const begun: Promise<Changed>[] = []
  for await (const item of items) {
    const changed = change(item)
    changed.catch(() => {})
    begun.push(changed)
    if (begun.length === count) yield await begun.shift()!
  }
  for (const last of begun) yield await last
}

/** The picture as it will be shown. */
function print(picture: VideoSample, rotation: Rotation, { width, height }: Size) {
  const canvas = new OffscreenCanvas(width, height)
  const upright = new VideoSample(picture.toVideoFrame(), { rotation })
  upright.draw(canvas.getContext('2d')!, 0, 0, width, height)
  upright.close()
  return canvas.convertToBlob({ type: 'image/jpeg', quality: 0.9 })
}

const isOnlyTurned = (look: PhotoEdit = wholePhoto) =>
  look.width === 1 && look.height === 1 && !look.flipHorizontal && !look.flipVertical && !look.colorMatrix

const isUntouched = (look: PhotoEdit = wholePhoto) => isOnlyTurned(look) && !look.quarterTurns

/** Copies the pictures as they are, if the first one stands on its own: otherwise some would come that were cut away. */
async function copied(track: InputVideoTrack, size: Size, { start, end, tell }: Stretch): Promise<Pictures> {
  const codec = await track.getCodec()
  const packets = new EncodedPacketSink(track)
  const first = (await packets.getKeyPacket(start)) ?? (await packets.getFirstKeyPacket())
  if (!first) throw new FilmProblem('unreadable', 'NO_PICTURE')
  // Other codecs don't play on every phone.
  if (codec !== 'avc' || first.timestamp < start - 0.001)
    throw new FilmProblem('notConverted', 'CODEC_UNSUPPORTED')
  const source = new EncodedVideoPacketSource(codec)
  return {
    source,
    about: { rotation: await track.getRotation(), flip: await track.getFlip() },
    ...size,
    async run() {
      const decoderConfig = await track.getDecoderConfig()
      const config = decoderConfig ? { decoderConfig } : {}
      /** What was cut away after the end, but may be needed by a picture before it. */
      let later: EncodedPacket[] = []
      for await (const packet of packets.packets(first)) {
        if (packet.timestamp >= end) {
          if (packet.type === 'key' || later.length === mostReordered) break
          later.push(packet)
          continue
        }
        // This picture would need others that come before the cut.
        if (packet.timestamp < first.timestamp) continue
        // The first one may come later than the sound, and then stays in step with it.
        for (const next of [...later, packet])
          await source.add(next.clone({ timestamp: Math.max(0, next.timestamp - start) }), config)
        later = []
        tell(packet.timestamp)
      }
      source.close()
      return undefined
    },
  }
}
