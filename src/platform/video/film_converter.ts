/// <reference lib="webworker" />
import {
  BlobSource,
  BufferTarget,
  CanvasSink,
  Conversion,
  canEncodeVideo,
  Input,
  type InputVideoTrack,
  MATROSKA,
  MP4,
  Mp4OutputFormat,
  Output,
  QTFF,
  Quality,
  WEBM,
} from 'mediabunny'
import { sha256 } from '../sha256'
import { type ConvertedFilm, type FilmAnswer, type FilmJob, FilmProblem, type FilmProblemKind } from './films'

const shortSide = 720
const quality = new Quality({ bitrate: 2_500_000 })
/** Sound comes in whole packets: one picture over the limit is nobody's mistake. */
const frameMs = 50

// Each message is one job, answered by any number of progress messages and then one done or
// problem. Errors are turned into plain fields here.
addEventListener('message', async ({ data }: MessageEvent<FilmJob>) => {
  try {
    answer({ done: await convert(data) })
  } catch (error) {
    // Work outside `orProblem`, such as `shrink`, relies on this: an error without a kind becomes
    // 'notConverted', with the error's name as its code.
    const { kind, code } =
      error instanceof FilmProblem ? error : new FilmProblem('notConverted', nameOf(error))
    answer({ problem: kind, ...(code !== undefined && { code }) })
  }
})

const answer = (message: FilmAnswer) => postMessage(message)
const nameOf = (error: unknown) => (error instanceof Error ? error.name : 'Error')

/** What fails in between fails as this problem. */
async function orProblem<T>(kind: FilmProblemKind, work: () => Promise<T>): Promise<T> {
  try {
    return await work()
  } catch (error) {
    // A problem that already has a kind keeps it: 'tooLong', thrown inside the 'unreadable' step,
    // must reach the caller as 'tooLong'.
    throw error instanceof FilmProblem ? error : new FilmProblem(kind, nameOf(error))
  }
}

const open = (film: Blob) => new Input({ source: new BlobSource(film), formats: [MP4, QTFF, WEBM, MATROSKA] })

async function pictureOf(input: Input): Promise<InputVideoTrack> {
  const track = await input.getPrimaryVideoTrack()
  if (!track) throw new FilmProblem('unreadable', 'NO_PICTURE')
  return track
}

const sizeOf = async (track: InputVideoTrack) => ({
  width: await track.getDisplayWidth(),
  height: await track.getDisplayHeight(),
})

async function convert({ film, maxMs }: FilmJob): Promise<ConvertedFilm> {
  const input = open(film)
  const { track, size } = await orProblem('unreadable', async () => {
    const track = await pictureOf(input)
    // The library counts in seconds. With a `maxMs` of 10000, a film of 10.04 s passes and one of
    // 10.06 s does not.
    if ((await input.computeDuration()) * 1000 > maxMs + frameMs) throw new FilmProblem('tooLong')
    return { track, size: await sizeOf(track) }
  })
  const content = await shrink(input, track, size)
  // The new file is opened again, because its size and length can differ from the source through
  // scaling and rounding.
  const result = open(content)
  const picture = await pictureOf(result)
  return {
    content,
    ...(await sizeOf(picture)),
    durationMs: Math.round((await result.computeDuration()) * 1000),
    sha256: await sha256(await content.arrayBuffer()),
    cover: await orProblem('noCover', () => firstFrame(picture)),
  }
}

async function shrink(input: Input, track: InputVideoTrack, size: { width: number; height: number }) {
  // The shorter side decides, so upright and lying films are treated alike, and 1 as the upper
  // bound keeps small films from growing: 1920 by 1080 becomes 1280 by 720, 640 by 360 stays.
  const scale = Math.min(1, shortSide / Math.min(size.width, size.height))
  // H.264 with halved colour planes needs even sides: 1366 by 768 scales to 1280.6 by 720, and
  // 1280.6 becomes 1280. The floor of 2 keeps a very thin film from ending with a side of 0.
  const even = (side: number) => Math.max(2, 2 * Math.round((side * scale) / 2))
  const [width, height] = [even(size.width), even(size.height)]
  const canEncode = await canEncodeVideo('avc', { width, height, quality })
  // Then the pictures go as they are into a new file, if every phone can play them.
  if (!canEncode && (await track.getCodec()) !== 'avc')
    throw new FilmProblem('notConverted', 'CODEC_UNSUPPORTED')

  const target = new BufferTarget()
  // Without an encoder no video options are given, so the pictures keep their size. With one,
  // 'fill' takes up the small change of shape from rounding, and any rotation is drawn into the
  // pictures instead of being noted beside them.
  const conversion = await Conversion.init({
    input,
    output: new Output({ format: new Mp4OutputFormat({ fastStart: 'in-memory' }), target }),
    tracks: 'primary',
    ...(canEncode && {
      video: {
        codec: 'avc',
        quality,
        width,
        height,
        fit: 'fill',
        forceTranscode: true,
        allowTransformationMetadata: false,
      },
    }),
  })
  const hasSound = (await input.getPrimaryAudioTrack()) !== null
  const keeps = (type: string) => conversion.utilizedTracks.some(each => each.type === type)
  // The library leaves out tracks that it cannot convert. Without this check a film with sound
  // could come out silent.
  if (!conversion.isValid || !keeps('video') || (hasSound && !keeps('audio')))
    throw new FilmProblem('notConverted', 'CODEC_UNSUPPORTED')
  conversion.onProgress = progress => answer({ progress })
  await conversion.execute()
  // The buffer is filled only when the output is finished, so it must not be read before `execute`
  // has settled.
  return new Blob([target.buffer!], { type: 'video/mp4' })
}

async function firstFrame(track: InputVideoTrack): Promise<Blob> {
  // A film need not begin at 0, so the track is asked where its first picture lies.
  const frame = await new CanvasSink(track).getCanvas(await track.getFirstTimestamp())
  if (!frame) throw new FilmProblem('noCover')
  return (frame.canvas as OffscreenCanvas).convertToBlob({ type: 'image/jpeg', quality: 0.9 })
}
