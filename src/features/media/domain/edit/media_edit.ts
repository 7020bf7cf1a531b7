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
  /** How much of it may be kept at most. */
  readonly mostDuration: number
  /** False on phones that can only cut a video. */
  readonly canChangePictures: boolean
  /** The moments at which such a phone can cut this video. Without any, it can be cut anywhere. */
  readonly places: readonly number[]
  /** The cut of the last edit, or the first one: what differs from it is a change. */
  readonly cutAtOpening: FilmCut
  /** The cut with which the editor begins: the same, with the reel's sound if the video was picked for one. */
  readonly cut: FilmCut
}

/** What the editor gets while the picked file is still being opened. */
export interface OpeningMedia {
  /**
   * Gives the same to everybody who asks. After a failure it tries anew: without a network, the code that opens files
   * may not have loaded.
   */
  open(): Promise<OpenedPhoto | OpenedFilm>
  readonly initial?: MediaEditState | undefined
}

export const isFilm = (opened: OpenedPhoto | OpenedFilm): opened is OpenedFilm => 'content' in opened
