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
 * Drags one edge of the span. It stays in the film, no longer than allowed and no shorter than a millisecond. A film
 * that can only be cut in places is cut in the nearest one.
 */
export function trimmed(
  { start, end }: Pick<FilmCut, 'start' | 'end'>,
  edge: 'start' | 'end',
  place: number,
  { duration, most, places }: { duration: number; most: number; places: readonly number[] },
) {
  const shortest = 1000
  const [low, high] =
    edge === 'start'
      ? [Math.max(0, end - most), end - shortest]
      : [start + shortest, Math.min(duration, start + most)]
  const free = Math.round(Math.max(low, Math.min(place, high)))
  const possible = (places.length > 0 ? [...places, duration] : [free]).filter(at => low <= at && at <= high)
  const nearest = possible.reduce(
    (best, at) => (Math.abs(at - free) < Math.abs(best - free) ? at : best),
    possible[0] ?? (edge === 'start' ? start : end),
  )
  return edge === 'start' ? { start: nearest, end } : { start, end: nearest }
}
