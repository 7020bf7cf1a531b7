import { type AudioEdit, fitTo, isSameAudio } from './audio_edit'

/** What is kept of a video, and what sounds with it. Times are whole microseconds. */
export interface FilmCut {
  readonly start: number
  readonly end: number
  readonly isMuted: boolean
  /** How loud the video's own sound is when it is not muted, from 0 to 1. */
  readonly volume: number
  readonly audio?: AudioEdit | undefined
}

export const firstCut = (end: number): FilmCut => ({ start: 0, end, isMuted: false, volume: 1 })

export const isSameCut = (a: FilmCut, b: FilmCut) =>
  a.start === b.start &&
  a.end === b.end &&
  a.isMuted === b.isMuted &&
  a.volume === b.volume &&
  isSameAudio(a.audio, b.audio)

/** The added sound gets shorter with the video, and not longer again. */
export function withSpan(cut: FilmCut, start: number, end: number): FilmCut {
  const { audio } = cut
  return { ...cut, start, end, ...(audio && { audio: fitTo(audio, end - start) }) }
}

export type FilmSpan = Pick<FilmCut, 'start' | 'end'>

interface FilmLimits {
  readonly duration: number
  readonly most: number
  readonly places: readonly number[]
}

/** As long a span from another place on; only about as long where the film can't be cut anywhere. */
export function laidAt(span: FilmSpan, place: number, limits: FilmLimits): FilmSpan {
  const { duration, places } = limits
  const length = span.end - span.start
  const most = places.length > 0 ? limits.most : length
  const moved = trimmed({ start: 0, end: duration }, 'start', Math.min(place, duration - length), {
    ...limits,
    most,
  })
  return moved.end - moved.start <= most ? moved : span
}

/**
 * What is shown of a long film while it is cut: as much on both sides as is kept, so that every movement of a finger
 * counts less the shorter that is.
 */
export function surroundingsOf({ start, end }: FilmSpan, duration: number): FilmSpan {
  const length = Math.min(duration, Math.max(10_000_000, 2 * (end - start)))
  const from = Math.max(0, Math.min(duration - length, (start + end - length) / 2))
  return { start: from, end: from + length }
}

/**
 * Drags one edge of the span. It stays in the film, no longer than allowed and no shorter than a millisecond: the other
 * edge follows, so that any part of a long film is one movement away. A film that can only be cut in places is cut in
 * the nearest ones.
 */
export function trimmed(
  span: FilmSpan,
  edge: 'start' | 'end',
  place: number,
  { duration, most, places }: FilmLimits,
): FilmSpan {
  const shortest = 1000
  const cutNear = (wanted: number, low: number, high: number) => {
    const free = Math.round(Math.max(low, Math.min(wanted, high)))
    const possible = places.length > 0 ? [...places, duration] : [free]
    return possible
      .filter(at => low <= at && at <= high)
      .sort((a, b) => Math.abs(a - free) - Math.abs(b - free))[0]
  }
  let { start = span.start, end = span.end } =
    edge === 'start'
      ? { start: cutNear(place, 0, span.end - shortest) }
      : { end: cutNear(place, span.start + shortest, duration) }
  if (end - start <= most) return { start, end }
  if (edge === 'start') end = cutNear(start + most, start + shortest, start + most) ?? end
  else start = cutNear(end - most, end - most, end - shortest) ?? start
  return end - start <= most ? { start, end } : span
}
