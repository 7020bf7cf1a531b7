import { Controller, type Loaded } from '@/platform/container/container'
import type { SessionLease } from '../auth/token_storage'
import { present } from '../json'
import { ApiException } from '../network/api_exception'
import type { Page, Paged } from '../network/page'
import { RefreshQueue } from '../refresh_queue'

/** What a list must know of the service's resource behind it. */
export interface PagedSource<T> {
  /** Without a cursor, the first page. */
  fetchPage(cursor?: string): Promise<Page<T>>
  /** No two rows have the same key. */
  keyOf(item: T): string
  /** A first page kept on the phone: it shows until a fresh one comes. */
  keptFirstPage?(): Promise<Page<T> | undefined>
}

type Change<T> = (items: readonly T[]) => readonly T[]

/** Pages on their way. Whatever starts later overtakes them, and then they count no more. */
interface Load<T> {
  /** What happened to the rows meanwhile: the pages may not know of it. */
  readonly changes: Change<T>[]
}

/**
 * The rows of a cursor-paged list: more come near its end, and a failure takes none away. The first page loads
 * by itself.
 */
export class PagedController<T> extends Controller<Loaded<Paged<T>>> {
  readonly #source: PagedSource<T>
  readonly #quietly = new RefreshQueue(() =>
    this.#reload(this.#pages).catch(error => this.reportFailure(error)),
  )
  #load: Load<T> | undefined
  #firstLoad: Promise<void>
  #pages = 1
  /** The cursor is worth nothing any more. */
  #mustStartOver = false

  constructor(source: PagedSource<T>) {
    super({ busy: true })
    this.#source = source
    // A moment later, when the classes built upon this one are complete.
    this.#firstLoad = Promise.resolve().then(() => this.#loadFirst())
  }

  readonly keyOf = (item: T): string => this.#source.keyOf(item)

  /** Starts over after a failure that left no rows. */
  retry(): Promise<void> {
    this.state = { busy: true }
    this.#firstLoad = this.#loadFirst()
    return this.#firstLoad
  }

  /** Does nothing while something loads, on the last page, and after a failure: that waits for `retryMore`. */
  async loadMore(): Promise<void> {
    if (this.state.value?.loadMoreError === undefined) await this.#loadMore()
  }

  /** What "Retry" below the rows does. */
  retryMore(): Promise<void> {
    return this.#mustStartOver ? this.refreshInBackground() : this.#loadMore()
  }

  /** For the member who asks for news: back to the first page. A failure keeps the rows and reaches the caller. */
  async refresh(): Promise<void> {
    await this.#firstLoad
    await this.#reload(1)
  }

  /** For whoever suspects news. All rows stay until their successors are there, or for good when that fails. */
  async refreshInBackground(): Promise<void> {
    await this.#firstLoad
    await this.#quietly.request()
  }

  /** Changes the rows, and what is on its way as well: so `change` may run more than once. */
  update(change: Change<T>) {
    if (!this.isCurrent) return
    this.#load?.changes.push(change)
    const { value } = this.state
    if (value) this.state = { value: { ...value, items: this.#unique(change(value.items)) }, busy: false }
  }

  async #loadFirst() {
    const load = this.#start()
    const kept = await this.#source.keptFirstPage?.().catch(error => this.reportFailure(error))
    if (!this.#isNewest(load)) return
    if (kept?.items.length) this.#show(load, [], [kept])
    await this.#reload(1, load).catch(error => this.reportFailure(error))
  }

  async #loadMore() {
    const { value } = this.state
    if (!this.isCurrent || this.#load || value?.nextCursor === undefined) return
    const load = this.#start()
    try {
      const page = await this.#source.fetchPage(value.nextCursor)
      if (!this.#isNewest(load)) return
      this.#pages++
      this.#show(load, this.state.value!.items, [page])
    } catch (error) {
      if (!this.#isNewest(load)) return
      this.reportFailure(error)
      if (hasExpired(error)) {
        this.#load = undefined
        await this.refreshInBackground()
      } else this.#fail(error)
    } finally {
      if (this.#load === load) this.#load = undefined
    }
  }

  /** As many pages as wanted, in place of all rows. */
  async #reload(wanted: number, load = this.#start()) {
    const pages: Page<T>[] = []
    try {
      if (!this.isCurrent) return
      do {
        pages.push(await this.#source.fetchPage(pages.at(-1)?.nextCursor))
        if (!this.#isNewest(load)) return
      } while (pages.length < wanted && pages.at(-1)!.nextCursor !== undefined)
      this.#pages = pages.length
      this.#mustStartOver = false
      this.#show(load, [], pages)
    } catch (error) {
      if (!this.#isNewest(load)) return
      this.#mustStartOver = true
      this.#fail(error)
      throw error
    } finally {
      if (this.#load === load) this.#load = undefined
    }
  }

  #start(): Load<T> {
    this.#load = { changes: [] }
    return this.#load
  }

  #isNewest(load: Load<T>): boolean {
    return this.isCurrent && this.#load === load
  }

  #show(load: Load<T>, shown: readonly T[], pages: readonly Page<T>[]) {
    const fetched = pages.flatMap(page => page.items)
    const changed = load.changes.reduce((items, change) => change(items), fetched as readonly T[])
    const nextCursor = pages.at(-1)!.nextCursor
    this.state = { value: present({ items: this.#unique([...shown, ...changed]), nextCursor }), busy: false }
  }

  /** Rows stay, unless the service says that the member has no business with them any more. */
  #fail(error: unknown) {
    const { value } = this.state
    if (value && !isGone(error)) this.state = { value: { ...value, loadMoreError: error }, busy: false }
    else {
      this.#pages = 1
      this.state = { error, busy: false }
    }
  }

  #unique(items: readonly T[]): readonly T[] {
    const keys = new Set<string>()
    return items.filter(item => keys.size < keys.add(this.keyOf(item)).size)
  }
}

/** A list that belongs to the signed-in account. What comes after a change of session is dropped. */
export class AccountPagedController<T> extends PagedController<T> {
  readonly #lease: SessionLease

  constructor(lease: SessionLease, source: PagedSource<T>) {
    super(source)
    this.#lease = lease
  }

  protected override get isCurrent(): boolean {
    return super.isCurrent && this.#lease.isCurrent
  }
}

/** The feeds forget their cursors after a while. Some statuses that come with this code mean something else alone. */
function hasExpired(error: unknown): boolean {
  return error instanceof ApiException && error.code === 'feed_cursor_expired'
}

function isGone(error: unknown): boolean {
  return (
    error instanceof ApiException &&
    !hasExpired(error) &&
    [401, 403, 404, 410].includes(error.statusCode ?? 0)
  )
}
