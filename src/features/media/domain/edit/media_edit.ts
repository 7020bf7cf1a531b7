import type { Size } from '@/platform/photos/photo_edit'
import type { OpenedPhoto } from '@/platform/photos/photos'
import type { PreparedMedia } from '../prepared_media'
import type { FilmCut } from './film_cut'
import type { History } from './history'

/** All that was done to a photo or a video, for the next time that it is edited. */
export interface MediaEditState {
  readonly history: History
  /** What was cut off a video. */
  readonly cut?: FilmCut
}

export interface MediaEditResult {
  readonly prepared: PreparedMedia
  /** Absent for what cannot be edited again. */
  readonly editState?: MediaEditState
}

/** A video in the editor. Times are whole microseconds. */
export interface OpenedFilm {
  readonly content: Blob
  readonly size: Size
  readonly duration: number
  /** As long as it may become. */
  readonly mostDuration: number
  /** Some phones can cut it, and no more. */
  readonly canChangePictures: boolean
  /** Where those can cut it; anywhere when there are none. */
  readonly places: readonly number[]
  /** As it was edited last. */
  readonly cutAtOpening: FilmCut
  /** The same, or with a sound that it was opened for. */
  readonly cut: FilmCut
}

/** What the editor gets before its own file has come. */
export interface OpeningMedia {
  readonly opened: Promise<OpenedPhoto | OpenedFilm>
  /** Its tools may have been missing for want of a line. */
  openAgain(): Promise<OpenedPhoto | OpenedFilm>
  readonly initial?: MediaEditState | undefined
}

export const isFilm = (opened: OpenedPhoto | OpenedFilm): opened is OpenedFilm => 'content' in opened
