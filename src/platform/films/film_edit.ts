import type { PhotoEdit } from '../photos/photo_edit'

/** Part of a film or a sound. Times here are whole microseconds: a mere rounding would count as a change. */
export interface Span {
  readonly start: number
  readonly end: number
}

/** A second sound under a film. */
export interface AddedSound extends Span {
  readonly sound: Blob
  /** In microseconds: where the sound begins in the finished film. */
  readonly offset: number
  /** From 0 to 1. */
  readonly volume: number
}

export interface FilmEdit extends Span {
  /** The volume of the film's own sound, from 0 to 1. */
  readonly volume: number
  readonly added?: AddedSound | undefined
  /** `look` and `layers` are only for a film that `canChangePictures`. */
  readonly look?: PhotoEdit | undefined
  /** What lies over the pictures, in their form. The bitmap is used up. */
  readonly layers?: ImageBitmap | undefined
}

export interface FilmFacts {
  /** The duration of the pictures: the sound may go on a little longer. */
  readonly duration: number
  /** Upright, however the camera was held. */
  readonly width: number
  readonly height: number
  /** False without codecs: then the pictures can only be copied as they are. */
  readonly canChangePictures: boolean
  /** The moments at which such a film can be cut. */
  readonly keyTimes: readonly number[]
}

export interface FinishedFilm {
  readonly content: Blob
  readonly width: number
  readonly height: number
  readonly durationMs: number
  /** Of the content, in 64 lower-case hexadecimal digits. */
  readonly sha256: string
  /** Its first picture. */
  readonly cover: Blob
}
