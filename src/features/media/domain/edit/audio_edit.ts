import { sameMembers } from '@/platform/container/same_members'

/**
 * A sound that was laid under a video: which part of it, from where on, and how loud. It holds the sound itself, so it
 * lasts as long as the edit does. All times are whole microseconds.
 */
export interface AudioEdit {
  readonly source: Blob
  readonly title: string
  /** The length of the whole sound. */
  readonly duration: number
  /** The excerpt, within the sound. */
  readonly start: number
  readonly end: number
  /** From 0 to 1. */
  readonly volume: number
  /** Where the excerpt begins in the video as it is cut. */
  readonly offset: number
}

export const shortestExcerpt = 100_000

export const lengthOf = ({ start, end }: Pick<AudioEdit, 'start' | 'end'>) => end - start

export const isSameAudio = (a: AudioEdit | undefined, b: AudioEdit | undefined) => sameMembers(a, b)

/** What is too long loses its end; what would go on after the video begins earlier. */
export function fitTo(audio: AudioEdit, duration: number): AudioEdit {
  if (!(duration >= 1)) throw new RangeError('duration: at least a microsecond')
  const kept = Math.min(lengthOf(audio), duration)
  return { ...audio, end: audio.start + kept, offset: Math.min(audio.offset, duration - kept) }
}

/** The excerpt as long as before, from elsewhere in the sound. */
export const withStart = (audio: AudioEdit, start: number): AudioEdit => ({
  ...audio,
  start,
  end: start + lengthOf(audio),
})

/** How long the excerpt may become before the sound or the video ends. */
export const longestExcerpt = ({ duration, start, offset }: AudioEdit, videoDuration: number) =>
  Math.min(duration - start, videoDuration - offset)

const clamp = (value: number, least: number, most: number) => Math.max(least, Math.min(value, most))

export const movedTo = (audio: AudioEdit, offset: number, videoDuration: number): AudioEdit => ({
  ...audio,
  offset: clamp(Math.round(offset), 0, videoDuration - lengthOf(audio)),
})

/** The excerpt after one of its edges was moved to `place` in the video. The other edge and the sound stay in place. */
export function resized(
  audio: AudioEdit,
  edge: 'start' | 'end',
  place: number,
  videoDuration: number,
): AudioEdit {
  const { start, offset, duration } = audio
  const length = lengthOf(audio)
  const shortest = Math.min(shortestExcerpt, videoDuration, duration, length)
  if (edge === 'end') {
    const kept = clamp(Math.round(place) - offset, shortest, longestExcerpt(audio, videoDuration))
    return { ...audio, end: start + kept }
  }
  const shift = clamp(Math.round(place) - offset, -Math.min(offset, start), length - shortest)
  return { ...audio, start: start + shift, offset: offset + shift }
}
