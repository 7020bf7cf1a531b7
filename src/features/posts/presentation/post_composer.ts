import { userActionsProvider } from '@/core/errors/user_actions'
import { MediaDraft, type PrepareMedia } from '@/features/media/data/media_draft'
import { type MediaUploads, mediaUploadsProvider } from '@/features/media/data/media_uploads'
import type { PreparedMedia } from '@/features/media/domain/prepared_media'
import { Controller, controllerFamily } from '@/platform/container/container'
import { askBeforeLeaving } from '@/platform/leaving'
import { Turns } from '@/platform/turns'
import { Publication, type Publisher } from '../data/publication'
import { postLimitsProvider } from '../domain/post_limits'
import type { PostWords } from '../domain/post_words'
import { postActionsProvider } from './post_actions'

export interface ComposerItem {
  readonly id: number
  /** Absent while it is being prepared. */
  readonly media: PreparedMedia | undefined
  readonly progress: number
  readonly isUploaded: boolean
}

interface ComposerState {
  readonly items: readonly ComposerItem[]
  readonly isPublishing: boolean
  /** There is a post with these pictures, or may be: only its words still change. */
  readonly hasBegun: boolean
}

interface Needs {
  readonly uploads: Pick<MediaUploads, 'upload'>
  readonly publisher: Publisher
  readonly maxMedia: number
  /** Tells the member of a failure for which nobody waits. */
  readonly run: (action: () => Promise<unknown>) => unknown
}

/** The pictures of a post that is being written, and the way to the post. */
export class PostComposer extends Controller<ComposerState> {
  readonly #publication: Publication
  readonly #drafts = new Map<number, MediaDraft>()
  readonly #preparations = new Turns()
  #lastId = 0

  constructor(private readonly needs: Needs) {
    super({ items: [], isPublishing: false, hasBegun: false })
    this.#publication = new Publication(needs.publisher)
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
      const draft = new MediaDraft(this.needs.uploads, () => this.#show())
      this.#drafts.set(id, draft)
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

  remove(id: number) {
    const { isPublishing, hasBegun } = this.state
    if (!isPublishing && !hasBegun) this.#drop(id)
  }

  /** It ends, also when the member leaves the page meanwhile. False when there is nothing to publish now. */
  async publish(words: PostWords): Promise<boolean> {
    const drafts = [...this.#drafts.values()]
    if (!canPublish(this.state)) return false
    const leave = askBeforeLeaving()
    this.state = { ...this.state, isPublishing: true }
    try {
      const mediaIds = await Promise.all(drafts.map(draft => draft.upload()))
      await this.#publication.send(mediaIds, words)
      return true
    } finally {
      leave()
      this.state = { ...this.state, isPublishing: false, hasBegun: this.#publication.hasBegun }
    }
  }

  override dispose() {
    for (const draft of this.#drafts.values()) draft.discard()
  }

  #drop(id: number) {
    this.#drafts.get(id)?.discard()
    if (this.#drafts.delete(id)) this.#show()
  }

  #show() {
    const items = Array.from(this.#drafts, ([id, { prepared: media, progress, isUploaded }]) => ({
      id,
      media,
      progress,
      isUploaded,
    }))
    this.state = { ...this.state, items }
  }
}

export const canPublish = ({ items, isPublishing }: ComposerState) =>
  !isPublishing && items.length > 0 && items.every(({ media }) => media !== undefined)

/** Each page has its own: one that was left goes on with what was shared there. */
export const postComposerProvider = controllerFamily(
  'postComposer',
  (ref, _page: number) =>
    new PostComposer({
      uploads: ref.watch(mediaUploadsProvider),
      publisher: ref.watch(postActionsProvider),
      maxMedia: ref.read(postLimitsProvider).maxMedia,
      run: ref.watch(userActionsProvider).runUserAction,
    }),
)
