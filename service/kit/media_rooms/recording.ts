import { readFile } from 'node:fs/promises'
import { BufferSource, EncodedPacketSink, Input, WEBM } from 'mediabunny'
import type { Source } from './pass'

/** One frame of the picture, or one piece of sound. */
interface Moment {
  source: Source
  /** In seconds from the start. */
  time: number
  data: Buffer
}

/** What somebody shows and says, in the formats of media rooms. */
export interface Recording {
  readonly moments: readonly Moment[]
  readonly seconds: number
  readonly width: number
  readonly height: number
}

const known = new Map<string, Promise<Recording>>()

/** A WebM file of VP8 and Opus. */
export function recordingIn(path: string): Promise<Recording> {
  if (!known.has(path)) known.set(path, read(path))
  return known.get(path)!
}

async function read(path: string): Promise<Recording> {
  const input = new Input({ source: new BufferSource(await readFile(path)), formats: [WEBM] })
  const [picture, sound] = [await input.getPrimaryVideoTrack(), await input.getPrimaryAudioTrack()]
  if (!picture || !sound) throw new Error(`${path} has no picture or no sound`)
  const moments: Moment[] = []
  for (const [source, track] of Object.entries({ camera: picture, microphone: sound }))
    for await (const { timestamp, data } of new EncodedPacketSink(track).packets())
      moments.push({ source: source as Source, time: timestamp, data: Buffer.from(data) })
  return {
    moments: moments.sort((a, b) => a.time - b.time),
    seconds: await input.computeDuration(),
    width: await picture.getDisplayWidth(),
    height: await picture.getDisplayHeight(),
  }
}
