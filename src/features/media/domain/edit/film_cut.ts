import { type AudioEdit, fitTo, isSameAudio } from './audio_edit'

/** What is kept of a video, and what sounds with it. Times are whole microseconds. */
export interface FilmCut {
  readonly start: number
  readonly end: number
  readonly isMuted: boolean
  /** Of its own sound when it is not muted, from 0 to 1. */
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

/**
 * Drags one edge of the span. It stays in the film, no longer than allowed and no shorter than a millisecond: the other
 * edge follows, so that any part of a long film is one movement away. A film that can only be cut in places is cut in
 * the nearest ones.
 */
export function trimmed(
  span: Pick<FilmCut, 'start' | 'end'>,
  edge: 'start' | 'end',
  place: number,
  { duration, most, places }: { duration: number; most: number; places: readonly number[] },
): Pick<FilmCut, 'start' | 'end'> {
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
