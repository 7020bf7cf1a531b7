import type { Errands } from '@/core/auth/errands'
import { ownErrandsProvider } from '@/core/auth/session'
import { userActionsProvider } from '@/core/errors/user_actions'
import { acrossAbsences } from '@/core/lifecycle/across_absences'
import { Controller, type Ref } from '@/platform/container/container'
import { type Lifecycle, lifecycleProvider } from '@/platform/lifecycle'
import { Turns } from '@/platform/turns'
import { MediaDraft, type PrepareMedia } from '../data/media_draft'
import { type MediaUploads, ownMediaUploadsProvider } from '../data/media_uploads'
import type { Publication } from '../data/publication'
import type { PreparedMedia } from '../domain/prepared_media'

export interface ComposerItem {
  readonly id: number
  /** Absent while it is being prepared. */
  readonly media: PreparedMedia | undefined
  readonly progress: number
  readonly isUploaded: boolean
  readonly isEditable: boolean
}

interface ComposerState {
  readonly items: readonly ComposerItem[]
  readonly isPublishing: boolean
  /** They have been published, or may have been: only the words still change. */
  readonly hasBegun: boolean
}

interface Needs<Words> {
  readonly uploads: Pick<MediaUploads, 'upload'>
  readonly publication: Publication<Words>
  readonly lifecycle: Lifecycle
  readonly errands: Pick<Errands, 'begin'>
  readonly maxMedia: number
  /** Tells the member of a failure for which nobody waits. */
  readonly run: (action: () => Promise<unknown>) => unknown
}

/** The pictures of a post or a story that is being made, and the way to it. */
export class MediaComposer<Words> extends Controller<ComposerState> {
  readonly #drafts = new Map<number, MediaDraft>()
  readonly #pictures = new Map<number, PrepareMedia>()
  readonly #preparations = new Turns()
  #lastId = 0

  constructor(private readonly needs: Needs<Words>) {
    super({ items: [], isPublishing: false, hasBegun: false })
  }

  /** How many more there may be. */
  get room() {
    const { items, isPublishing, hasBegun } = this.state
    return isPublishing || hasBegun ? 0 : this.needs.maxMedia - items.length
  }

  /** One is prepared after the other: large photos need much memory. */
  add(pictures: readonly PrepareMedia[]) {
    for (const prepare of pictures.slice(0, this.room)) {
      const id = ++this.#lastId
      const draft = this.#draft()
      this.#drafts.set(id, draft)
      this.#pictures.set(id, prepare)
      const prepared = this.#preparations.take('media', () => draft.prepare(prepare))
      this.needs.run(async () => {
        let isThere = false
        try {
          isThere = await prepared
        } finally {
          if (!isThere) this.#drop(id)
        }
      })
    }
    this.#show()
  }

  /** The draft as it was stays, and goes on uploading, until there is another. */
  async edit(id: number) {
    const old = this.#drafts.get(id)
    const prepare = this.#pictures.get(id)
    if (!old?.editState || !prepare) return
    const draft = this.#draft()
    const isThere = await this.#preparations.take('media', () => draft.prepare(prepare, old.editState))
    if (!isThere) return
    if (this.#drafts.get(id) !== old || this.state.isPublishing) return draft.discard()
    this.#drafts.set(id, draft)
    old.discard()
    this.#show()
  }

  remove(id: number) {
    const { isPublishing, hasBegun } = this.state
    if (!isPublishing && !hasBegun) this.#drop(id)
  }

  /**
   * It ends, also when the member leaves the page, or changes to another account, meanwhile. False when there is
   * nothing to publish now, or nobody to hear of it any more.
   */
  async publish(words: Words): Promise<boolean> {
    const { publication, lifecycle, errands } = this.needs
    const drafts = [...this.#drafts.values()]
    if (!canPublish(this.state)) return false
    const end = errands.begin()
    this.state = { ...this.state, isPublishing: true }
    try {
      await acrossAbsences(lifecycle, async () => {
        const mediaIds = await Promise.all(drafts.map(draft => draft.upload()))
        await publication.send(mediaIds, words)
      })
      return this.isCurrent
    } finally {
      end()
      this.state = { ...this.state, isPublishing: false, hasBegun: publication.hasBegun }
      if (!this.isCurrent) this.dispose()
    }
  }

  /** What is being published needs its pictures until then. */
  override dispose() {
    if (this.state.isPublishing) return
    for (const draft of this.#drafts.values()) draft.discard()
    this.#drafts.clear()
  }

  #draft() {
    return new MediaDraft(this.needs.uploads, () => this.#show())
  }

  #drop(id: number) {
    this.#drafts.get(id)?.discard()
    this.#pictures.delete(id)
    if (this.#drafts.delete(id)) this.#show()
  }

  #show() {
    const items = Array.from(this.#drafts, ([id, draft]) => ({
      id,
      media: draft.prepared,
      progress: draft.progress,
      isUploaded: draft.isUploaded,
      isEditable: draft.editState !== undefined,
    }))
    this.state = { ...this.state, items }
  }
}

export const canPublish = ({ items, isPublishing }: ComposerState) =>
  !isPublishing && items.length > 0 && items.every(({ media }) => media !== undefined)

/** What every composer needs of the app. */
export const composerSurroundings = (ref: Ref) => ({
  uploads: ref.watch(ownMediaUploadsProvider),
  lifecycle: ref.watch(lifecycleProvider),
  errands: ref.watch(ownErrandsProvider),
  run: ref.watch(userActionsProvider).runUserAction,
})
