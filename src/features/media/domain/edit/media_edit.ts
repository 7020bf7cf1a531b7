import type { OpenedPhoto } from '@/platform/photos/photos'
import type { PreparedMedia } from '../prepared_media'
import type { History } from './history'

/** All that was done to a photo or a video, for the next time that it is edited. */
export interface MediaEditState {
  readonly history: History
}

export interface MediaEditResult {
  readonly prepared: PreparedMedia
  /** Absent for what cannot be edited yet. */
  readonly editState?: MediaEditState
}

/** What the editor gets before its own file has come. */
export interface OpeningMedia {
  readonly photo: Promise<OpenedPhoto>
  readonly initial?: MediaEditState | undefined
}
