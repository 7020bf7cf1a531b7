import { reporter } from '@/core/errors/reporter'
import { UserFacingError } from '@/core/errors/user_facing_error'
import { once } from '@/core/runs'
import type { MediaEditResult, MediaEditState } from '../domain/edit/media_edit'
import type { PreparedMedia } from '../domain/prepared_media'
import type { MediaUploads } from './media_uploads'

/** Makes of something picked what is sent; nothing when the member changed their mind. */
export type PrepareMedia = (options: {
  readonly signal: AbortSignal
  /** Hears the fraction that is done. */
  readonly onProgress: (fraction: number) => void
  /** The edits of an earlier draft of the same thing, to go on from. */
  readonly initial?: MediaEditState | undefined
}) => Promise<MediaEditResult | undefined>

/** A picked photo or video on its way into a post or a story: its upload runs while the member writes. */
export class MediaDraft {
  #result: MediaEditResult | undefined
  #progress = 0
  #isUploaded = false
  #error: unknown
  readonly #end = new AbortController()

  constructor(
    private readonly uploads: Pick<MediaUploads, 'upload'>,
    private readonly changed: () => void,
  ) {}

  get prepared(): PreparedMedia | undefined {
    return this.#result?.prepared
  }

  /** Absent for what cannot be edited again. */
  get editState() {
    return this.#result?.editState
  }

  /** First of the preparation, then of the upload. */
  get progress() {
    return this.#progress
  }

  get isUploaded() {
    return this.#isUploaded
  }

  /** Why the last upload stopped. */
  get error() {
    return this.#error
  }

  /** Returns false when the member has changed their mind. */
  async prepare(prepare: PrepareMedia, initial?: MediaEditState): Promise<boolean> {
    const { signal } = this.#end
    if (signal.aborted) return false
    try {
      const result = await prepare({ signal, onProgress: this.#showProgress, initial })
      if (!result || signal.aborted) return false
      this.#result = result
      this.#showProgress(0)
    } catch (error) {
      if (signal.aborted) return false
      throw error
    }
    // A failure takes nothing away: whoever needs the upload asks for it again.
    this.upload().catch(() => {})
    return true
  }

  /** Gives the id that the service knows the file by. Called again after a failure, it goes on where it stopped. */
  readonly upload = once(() => this.#send())

  /** Ends the preparation and the upload. */
  discard() {
    this.#end.abort()
  }

  async #send(): Promise<string> {
    const { signal } = this.#end
    this.#error = undefined
    try {
      const id = await this.uploads.upload(this.prepared!, { signal, onProgress: this.#showProgress })
      this.#isUploaded = true
      this.#showProgress(1)
      return id
    } catch (error) {
      if (!signal.aborted && !(error instanceof UserFacingError))
        reporter.reportError(error, 'media upload failed')
      this.#error = error
      if (!signal.aborted) this.changed()
      throw error
    }
  }

  readonly #showProgress = (fraction: number) => {
    if (this.#end.signal.aborted) return
    this.#progress = fraction
    this.changed()
  }
}
