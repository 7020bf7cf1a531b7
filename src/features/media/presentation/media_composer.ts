import { sessionUserIdProvider } from '@/core/auth/session'
import { userActionsProvider } from '@/core/errors/user_actions'
import type { Outbox } from '@/core/outbox/outbox'
import { ownOutboxProvider, ownParcelsProvider } from '@/core/outbox/own_outbox'
import type { Parcel, ParcelKind, Progress } from '@/core/outbox/parcel'
import { nobody } from '@/core/outbox/sent_folders'
import { Controller, controllerFamily, type Ref } from '@/platform/container/container'
import { wait } from '@/platform/time/timers'
import { Turns } from '@/platform/time/turns'
import { MediaDraft, type PrepareMedia } from '../data/media_draft'
import { type MediaUploads, mediaUploadsProvider } from '../data/media_uploads'
import { type Publishing, packAll, unpackAll } from '../data/publishing'
import type { MediaWords } from '../domain/media_words'
import type { PreparedMedia } from '../domain/prepared_media'

/** In milliseconds: an update that the service requires waits for the form a little longer. */
const patience = 100_000

export interface ComposerItem {
  readonly id: number
  /** Absent while the picture is being prepared. */
  readonly media: PreparedMedia | undefined
  readonly progress: number
  readonly isUploaded: boolean
  /** Why its upload has stopped. Whoever shares it all the same has it sent again. */
  readonly error?: unknown
  readonly isEditable: boolean
}

interface ComposerState {
  /** The outbox has been read: what was refused before stands in the form from the start. */
  readonly isReady: boolean
  readonly items: readonly ComposerItem[]
  /** The post or story is in the outbox: it will be sent, whether the member stays or not. */
  readonly isPublishing: boolean
  /** The service has the post or story. */
  readonly isPublished: boolean
  /** Another number means that other content was put into the form. */
  readonly form: number
  /** What was shared earlier and has not arrived. While the form's own is being sent: only that, once it is held up. */
  readonly waiting: readonly Parcel<Publishing>[]
  /** What was refused and stands in the form. The outbox keeps it, too, as it was: whoever leaves finds it again. */
  readonly refused?: Parcel<Publishing> | undefined
}

interface Needs {
  readonly uploads: Pick<MediaUploads, 'upload'>
  readonly outbox: Pick<
    Outbox,
    'add' | 'isHeldUp' | 'reopen' | 'restored' | 'retry' | 'state' | 'tellOfDelay' | 'withdraw'
  >
  readonly kind: ParcelKind<Publishing>
  readonly maxMedia: number
  /** Runs what nobody waits for, and tells the member if it fails. */
  readonly run: (action: () => Promise<unknown>) => unknown
}

/** The pictures of a post or a story that is being made, and how they are published. */
export class MediaComposer extends Controller<ComposerState> {
  readonly #drafts = new Map<number, MediaDraft>()
  readonly #pictures = new Map<number, PrepareMedia>()
  readonly #preparations = new Turns()
  #lastId = 0
  /** The id of the form's own parcel in the outbox, once it was shared. */
  #sentAs: string | undefined
  #found: MediaWords | undefined

  constructor(private readonly needs: Needs) {
    super({ isReady: false, items: [], isPublishing: false, isPublished: false, form: 0, waiting: [] })
    void this.#begin()
  }

  /** The words with which the form begins, when something refused or taken back stands in it. */
  get found() {
    return this.#found
  }

  async #begin() {
    const { outbox } = this.needs
    // If the phone can store nothing, the member hears of that when they share something.
    await outbox.restored().catch(() => {})
    if (!this.isCurrent) return
    const refused = outbox.state.find(this.#isRefused)
    if (refused) this.#takeUp(refused)
    this.state = { ...this.state, isReady: true }
    this.follow(outbox.state)
  }

  #takeUp(parcel: Parcel<Publishing>) {
    this.#sentAs = parcel.id
    this.#found = parcel.content.words
    this.add(unpackAll(parcel).map(prepared => async () => ({ prepared })))
  }

  /** Takes back what waits, and opens the form with it. */
  async change(waiting: Parcel<Publishing>) {
    const { mediaIds: _, ...content } = waiting.content
    const isHere = this.#sentAs === waiting.id
    const id = await this.#reopen(waiting.id, { content })
    // Without an id, the parcel has just arrived at the service.
    if (id !== undefined && !isHere) {
      this.#takeUp({ ...waiting, id, content })
      this.state = { ...this.state, form: this.state.form + 1 }
      this.follow(this.needs.outbox.state)
    }
  }

  /** Takes a parcel back for changes. It gets another id, and the form follows it if it is the form's own. */
  async #reopen(id: string, changes: Progress<Publishing>) {
    const { outbox } = this.needs
    const before = this.#sentAs
    // In between, the outbox may have neither id: `follow` would take that for an arrival.
    this.#sentAs = undefined
    try {
      const reopened = await outbox.reopen(id, changes)
      this.#sentAs = before === id ? (reopened ?? id) : before
      return reopened
    } catch (error) {
      this.#sentAs = before
      throw error
    } finally {
      this.follow(outbox.state)
    }
  }

  /** How many more pictures may be added. */
  get room() {
    return this.state.isPublishing ? 0 : this.needs.maxMedia - this.state.items.length
  }

  /** Pictures are prepared one after the other: large photos need much memory. */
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

  /** The draft as it was stays, and goes on uploading, until the edited one is there. */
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
    if (!this.state.isPublishing) this.#drop(id)
  }

  /** Settles when all is in the outbox. What becomes of it, the state tells; a refusal opens the form again. */
  async publish(words: MediaWords) {
    if (canPublish(this.state)) await this.#store(words)
  }

  /** Nobody can go on here: what is there by now waits in the outbox, as what was refused does. */
  async keep(words: MediaWords) {
    const isEmpty = !words.caption && this.state.items.every(({ media }) => !media)
    if (this.isCurrent && !isEmpty && !this.state.isPublishing) await this.#store(words, true)
  }

  /** Settles when the editor has given back what is open there. If that takes too long, the rest is kept without it. */
  readonly prepared = () =>
    Promise.race([this.#preparations.lookAfter('media', async () => {}), wait(patience)])

  async #store(words: MediaWords, isUnfinished = false) {
    const { outbox, kind } = this.needs
    const media = [...this.#drafts.values()].flatMap(({ prepared }) => prepared ?? [])
    this.#found = words
    const parcel = packAll(media, words)
    this.state = { ...this.state, isPublishing: true }
    try {
      const refused = this.#refused
      if (refused) {
        // The service may know this parcel already, and would ignore changes under the same id.
        if (refused.doubtfulSince || isUnfinished) await this.#reopen(refused.id, parcel)
        if (!isUnfinished) await outbox.retry(this.#sentAs!, parcel)
      } else {
        const id = crypto.randomUUID()
        await outbox.add(kind, parcel.content, { id, files: parcel.files, isUnfinished })
        this.#sentAs = id
      }
    } catch (error) {
      this.state = { ...this.state, isPublishing: false }
      throw error
    }
    this.follow(outbox.state)
  }

  /** `parcels`: the whole outbox. What was shared here is in it as long as the service doesn't have it. */
  follow(parcels: readonly Parcel[]) {
    const { outbox } = this.needs
    const all = parcels.filter(this.#isWaiting)
    const isHere = ({ id }: Parcel) => id === this.#sentAs
    const here = all.filter(isHere)
    const waiting = here.length > 0 ? here.filter(outbox.isHeldUp) : all
    this.state = { ...this.state, waiting, refused: this.#refused }
    if (this.#sentAs === undefined) return
    this.state = {
      ...this.state,
      isPublishing: here.length > 0,
      isPublished: !parcels.some(isHere),
    }
  }

  readonly takeBack = (id: string): Promise<void> => this.needs.outbox.withdraw(id)

  /** The member doesn't want what was refused any more. */
  async discard() {
    const { refused } = this.state
    this.#sentAs = undefined
    this.state = { ...this.state, refused: undefined }
    if (refused) await this.needs.outbox.withdraw(refused.id)
  }

  /** Empties the form, and discards what was refused. */
  clear(): Promise<void> {
    for (const id of this.#drafts.keys()) this.#drop(id)
    this.#found = undefined
    this.state = { ...this.state, form: this.state.form + 1 }
    return this.discard()
  }

  /** While something is being published, its pictures are still needed. */
  override dispose() {
    const { isPublishing, refused } = this.state
    if (isPublishing || refused) this.needs.outbox.tellOfDelay(this.#sentAs!)
    if (isPublishing) return
    for (const draft of this.#drafts.values()) draft.discard()
    this.#drafts.clear()
  }

  get #refused() {
    return this.needs.outbox.state.filter(this.#isRefused).find(({ id }) => id === this.#sentAs)
  }

  readonly #isWaiting = (parcel: Parcel): parcel is Parcel<Publishing> =>
    parcel.kind === this.needs.kind.name && parcel.failure === undefined

  readonly #isRefused = (parcel: Parcel): parcel is Parcel<Publishing> =>
    parcel.kind === this.needs.kind.name && parcel.failure !== undefined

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
      error: draft.error,
      isEditable: draft.editState !== undefined,
    }))
    this.state = { ...this.state, items }
  }
}

/** Whether the outbox keeps all pictures in the form: then leaving it loses none. */
export const keepsMedia = ({ items, refused }: ComposerState) =>
  items.every(({ media }) => media) &&
  items.map(({ media }) => media?.sha256).join() ===
    (refused ? unpackAll(refused) : []).map(({ sha256 }) => sha256).join()

export const canPublish = ({ items, isPublishing }: ComposerState) =>
  !isPublishing && items.length > 0 && items.every(({ media }) => media !== undefined)

/** Each page has its own: one that was left goes on with what was shared there. */
export const composerFamily = <Made>(
  name: string,
  kind: ParcelKind<Publishing, Made>,
  maxMedia: (ref: Ref) => number,
) =>
  controllerFamily(name, (ref, _page: number) => {
    const composer = new MediaComposer({
      uploads: ref.watch(mediaUploadsProvider(ref.watch(sessionUserIdProvider) ?? nobody)),
      outbox: ref.watch(ownOutboxProvider),
      kind: kind as ParcelKind<Publishing>,
      maxMedia: maxMedia(ref),
      run: ref.watch(userActionsProvider).runUserAction,
    })
    ref.listen(ownParcelsProvider, parcels => parcels && composer.follow(parcels))
    return composer
  })
