import {
  BlobSource,
  CanvasSink,
  canEncodeVideo,
  EncodedPacketSink,
  Input,
  type InputAudioTrack,
  type InputVideoTrack,
  MATROSKA,
  MP4,
  QTFF,
  Quality,
  VideoSampleSink,
  WEBM,
} from 'mediabunny'
import type { PhotoEdit, Size } from '../photos/photo_edit'
import { isVast, tooLarge } from '../pictures/vast'
import { needPictures } from './android_pictures'
import { excerptOf, soundIn } from './cut_sound'
import type { InspectedFilm } from './film_jobs'
import { FilmProblem } from './film_problem'
import { filmSize, stillSize } from './film_size'

export const pictureQuality = new Quality({ bitrate: 2_500_000 })
/** A simple profile of the codec that is large enough for every size. */
export const plainProfile = { fullCodecString: 'avc1.42e028' }

export const micros = (seconds: number) => Math.round(seconds * 1e6)

export async function readFilm<T>(film: Blob, read: (track: InputVideoTrack, input: Input) => Promise<T>) {
  const input = new Input({ source: new BlobSource(film), formats: [MP4, QTFF, WEBM, MATROSKA] })
  const track = await input.getPrimaryVideoTrack()
  if (!track) throw new FilmProblem('unreadable', 'NO_PICTURE')
  if (isVast({ width: await track.getCodedWidth(), height: await track.getCodedHeight() }, 'ownFilm'))
    throw new FilmProblem('unreadable', tooLarge)
  return read(track, input)
}

export async function inspect(film: Blob): Promise<InspectedFilm> {
  return readFilm(film, async (track, input) => {
    const [width, height] = [await track.getDisplayWidth(), await track.getDisplayHeight()]
    if (!filmSize({ width, height })) throw new FilmProblem('unreadable', 'TOO_SMALL')
    const canDecode = await track.canDecode()
    // The codec may promise too much: only a picture proves that it works.
    if (canDecode) {
      const picture = await new VideoSampleSink(track).getSample(await track.getFirstTimestamp())
      if (!picture) throw new FilmProblem('unreadable', 'NOT_DECODED')
      picture.close()
    }
    const canChangePictures = canDecode && (await encodingOf({ width, height })) !== undefined
    if (!canChangePictures && (await track.getCodec()) !== 'avc')
      throw new FilmProblem('notConverted', 'CODEC_UNSUPPORTED')
    const duration = micros(await track.computeDuration({ metadataOnly: true }))
    if (duration < 1000) throw new FilmProblem('unreadable', 'NO_LENGTH')
    const keyTimes = canChangePictures ? [] : await keyTimesOf(track)
    const sound = await sampleOf(await soundIn(input))
    return { width, height, duration, canChangePictures, keyTimes, sound }
  })
}

/** How this phone writes a film, and in which size; undefined when it cannot. */
export async function encodingOf(film: Size, edit?: PhotoEdit) {
  // The encoders of some phones know no long strips, and others nothing small.
  for (const times of [1, 3 / 4, 1 / 2, 3 / 8, 1 / 4, 2, 4]) {
    const size = filmSize(film, edit, times)
    if (!size) return undefined
    for (const profile of [{}, plainProfile]) {
      const options = { ...size, ...profile, quality: pictureQuality }
      // An iPhone may throw instead of saying no.
      if (await canEncodeVideo('avc', options).catch(() => false)) return { size, profile }
    }
  }
  return undefined
}

/** A little of what sounds in a film, unless every phone plays it. */
async function sampleOf(track: InputAudioTrack | undefined) {
  if (!track || (await track.getCodec()) === 'aac') return undefined
  const start = micros(await track.getFirstTimestamp())
  return excerptOf(track, { start, end: start + 200_000 })
}

async function keyTimesOf(track: InputVideoTrack) {
  const packets = new EncodedPacketSink(track)
  const times: number[] = []
  for (
    let packet = await packets.getFirstKeyPacket({ metadataOnly: true });
    packet;
    packet = await packets.getNextKeyPacket(packet, { metadataOnly: true })
  )
    times.push(micros(Math.max(0, packet.timestamp)))
  return times
}

/** Takes the nearest picture that stands on its own, if it is near enough: any other needs all before it decoded. */
async function* cheapMoments(track: InputVideoTrack, times: readonly number[]) {
  const packets = new EncodedPacketSink(track)
  const near = ((times[1] ?? 0) - (times[0] ?? 0)) / 2e6
  for (const time of times) {
    const moment = time / 1e6
    const key = await packets.getKeyPacket(moment, { metadataOnly: true })
    yield key && moment - key.timestamp <= near ? key.timestamp : moment
  }
}

/** Hands out pictures of these moments. False when this phone cannot decode the film here. */
export const look = (film: Blob, times: readonly number[], onStill: (picture: Blob) => void) =>
  readFilm(film, async track => {
    if (!(await track.canDecode())) return false
    needPictures(stillSize)
    const size = stillSize({ width: await track.getDisplayWidth(), height: await track.getDisplayHeight() })
    const pictures = new CanvasSink(track, { ...size, fit: 'fill', poolSize: 1 })
    for await (const picture of pictures.canvasesAtTimestamps(cheapMoments(track, times)))
      if (picture)
        onStill(await (picture.canvas as OffscreenCanvas).convertToBlob({ type: 'image/jpeg', quality: 0.9 }))
    return true
  })
