import { Controller, type Loaded } from '@/platform/container/container'
import { present } from '../json'
import { ApiException, isClosed } from '../network/api_exception'
import type { Page, Paged } from '../network/page'
import { Answers } from '../values/answers'
import { type Check, Upkeep } from '../values/upkeep'
import { LoadedPages, type PagePlace, type RowsInView } from './loaded_pages'

// The rules of every list
//
// - The newest knowledge wins. What the member does, and an event that says what has changed, goes through `update`:
//   it shows at once, and holds for answers that are on their way as well.
// - An event that only says that something has changed makes the list doubtful (`upkeep`). It is asked for page by
//   page, those on the screen first, at most once a second; the others wait until somebody scrolls to them, and a
//   list that nobody sees waits as a whole. So ten events a second cost a list of a thousand rows as much as one of
//   twenty. After a lost line and a return to the app every list is doubtful: nobody has to remember that.
// - What the member waits for goes first: the top of the list, and more at its end.
// - Rows on the screen are never taken away by a failure, and none is lost or doubled when the pages have shifted.
//
// How to write one
//
//     export const blockedProvider = controllerProvider('blocked', ref => {
//       const people = ref.watch(peopleRepositoryProvider)
//       const list = accountList<UserSummary>(ref, { keyOf: user => user.id, fetchPage: people.blocked }, relationNewsProvider)
//       onRelationChange(ref, ({ userId, action }) => {
//         if (action === 'unblock') list.update(users => users.filter(user => user.id !== userId))
//       })
//       return list
//     })
//
// and draw it with `PagedView`. `keptResource` gives it a first page that is there before the network. A list whose
// rows live in a store holds their ids: `fetchPage` puts the records into the store, and each row watches its own.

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

/**
 * The rows of a cursor-paged list: more come near its end, and a failure takes none away. The first page loads
 * by itself.
 */
export class PagedController<T> extends Controller<Loaded<Paged<T>>> {
  readonly upkeep = new Upkeep(doubtedAt => this.#nextCheck(doubtedAt))
  readonly #source: PagedSource<T>
  readonly #answers = new Answers<readonly T[]>(() => this.isCurrent)
  #pages: LoadedPages<T> | undefined
  /** Why the first page could not be loaded. */
  #error: unknown
  #loadMoreError: unknown
  #firstLoad: Promise<void>
  /** What the member waits for, the top of the list or its next page, goes before all checks. */
  #awaited: object | undefined
  #view: RowsInView | undefined

  constructor(source: PagedSource<T>) {
    super({ busy: true })
    this.#source = source
    // A moment later, when the classes built upon this one are complete.
    this.#firstLoad = Promise.resolve().then(() => this.#loadFirst())
  }

  readonly keyOf = (item: T): string => this.#source.keyOf(item)

  /** Starts over after a failure that left no rows. */
  retry(): Promise<void> {
    this.#error = undefined
    this.state = { busy: true }
    this.#firstLoad = this.#loadFirst()
    return this.#firstLoad
  }

  /** Does nothing while something loads, on the last page, and after a failure: that waits for `retryMore`. */
  async loadMore(): Promise<void> {
    if (this.#loadMoreError === undefined) await this.#loadNext()
  }

  /** What "Retry" below the rows does. Those there may all be the member's own, and not be sent yet. */
  retryMore(): Promise<void> {
    return this.#error === undefined ? this.#loadNext() : this.retry()
  }

  async #loadNext() {
    const pages = this.#pages
    const cursor = pages?.nextCursor
    if (!this.isCurrent || this.#awaited || !pages || cursor === undefined) return
    await this.#await(async () => {
      const askedAt = performance.now()
      const page = await this.#ask(() => this.#source.fetchPage(cursor)).catch(error => {
        if (hasExpired(error)) return 'expired' as const
        throw error
      })
      // A check may have found out meanwhile that the list goes on elsewhere.
      if (!page || pages.nextCursor !== cursor) return
      if (page === 'expired') await this.#startOver(pages)
      else pages.append(page, askedAt)
      this.#loadMoreError = undefined
    }).catch(error => this.#fail(error))
  }

  /** For the member who asks for news: back to the first page. A failure keeps the rows and reaches the caller. */
  async refresh(): Promise<void> {
    await this.#firstLoad
    if (!this.isCurrent) return
    this.#answers.overtake()
    await this.#await(() => this.#loadTop()).catch(error => {
      if (!this.#pages || isGone(error)) this.#fail(error)
      throw error
    })
  }

  /** Changes the rows, and what is on its way as well: so `change` may run more than once. */
  update(change: Change<T>) {
    if (!this.isCurrent) return
    this.#answers.changed(change)
    this.#pages?.change(change)
    this.#show()
    // News of what could not be read are a reason to read it.
    if (this.#error !== undefined) this.upkeep.mayHaveChanged()
  }

  /** The view tells which rows have come to rest on the screen. Until it does, all count as seen. */
  look(view: RowsInView) {
    this.#view = view
    this.upkeep.lookAgain()
  }

  readSince(moment: number) {
    if (this.#error === undefined) this.upkeep.mayHaveChanged(moment)
    else void this.retry()
  }

  lineIsBack() {
    this.#loadMoreError = undefined
    this.#show()
  }

  override dispose() {
    this.upkeep.stop()
  }

  async #loadFirst() {
    await this.#await(async () => {
      const kept = await this.#ask(() => this.#source.keptFirstPage?.()).catch(error =>
        this.reportFailure(error),
      )
      if (!kept?.items.length) return this.#loadTop()
      this.#pages = new LoadedPages(this.keyOf, kept)
      this.#show()
      await this.#renew(this.#pages, this.#pages.top)
    }).catch(error => this.#fail(error))
  }

  /** Reads on with the first page, since new cursors come from the top only. Rows that are there show only once. */
  async #startOver(pages: LoadedPages<T>) {
    const page = await this.#ask(() => this.#source.fetchPage())
    if (page) pages.startOver(page)
  }

  /** Loads the first page, in place of all rows. */
  async #loadTop() {
    const askedAt = performance.now()
    const page = await this.#ask(() => this.#source.fetchPage())
    if (!page) return
    this.#pages = new LoadedPages(this.keyOf, page, askedAt)
    this.#error = this.#loadMoreError = undefined
  }

  #nextCheck(doubtedAt: number): Check | undefined {
    if (!this.isCurrent || this.#awaited) return undefined
    const pages = this.#pages
    if (!pages) return this.#error === undefined ? undefined : () => this.#tryAgain()
    const place = pages.mostDoubtful(doubtedAt, this.#view)
    return place && (() => this.#check(pages, place))
  }

  async #tryAgain() {
    try {
      await this.#await(() => this.#loadTop())
    } catch (error) {
      this.#fail(error)
      throw error
    }
  }

  async #check(pages: LoadedPages<T>, place: PagePlace) {
    try {
      await this.#renew(pages, place)
      this.#loadMoreError = undefined
      this.#show()
    } catch (error) {
      if (hasExpired(error)) return pages.forget(place)
      if (isGone(error)) this.#fail(error)
      else this.reportFailure(error)
      throw error
    }
  }

  async #renew(pages: LoadedPages<T>, place: PagePlace) {
    const askedAt = performance.now()
    const page = await this.#ask(() => this.#source.fetchPage(place.cursor))
    if (page) pages.renew(place, page, askedAt, this.#view)
  }

  /** Undefined when something newer has overtaken the answer. */
  async #ask<P extends Page<T> | undefined>(fetch: () => Promise<P> | P): Promise<P | undefined> {
    const news = await this.#answers.ask(async () => fetch())
    return news?.answer && { ...news.answer, items: news.withNews(news.answer.items) }
  }

  async #await(load: () => Promise<void>) {
    const mine = {}
    this.#awaited = mine
    try {
      await load()
    } finally {
      if (this.#awaited === mine) {
        this.#awaited = undefined
        // Also after a failure: whoever waits near the end may ask again.
        this.#show()
        this.upkeep.lookAgain()
      }
    }
  }

  /** Rows stay, unless the service says that the member has no business with them any more. */
  #fail(error: unknown) {
    this.reportFailure(error)
    const pages = isGone(error) ? undefined : this.#pages
    // Behind the last row there is nothing that could be tried again.
    if (pages) this.#loadMoreError = pages.nextCursor === undefined ? undefined : error
    else {
      this.#pages = undefined
      this.#error = error
    }
    this.#show()
    this.upkeep.failed(error)
  }

  #show() {
    if (!this.isCurrent) return
    const pages = this.#pages
    if (pages) {
      const { rows: items, nextCursor } = pages
      this.state = { value: present({ items, nextCursor, loadMoreError: this.#loadMoreError }), busy: false }
    } else if (this.#error !== undefined) this.state = { error: this.#error, busy: false }
  }
}

/** The feeds forget their cursors after a while. Some statuses that come with this code mean something else alone. */
function hasExpired(error: unknown): boolean {
  return error instanceof ApiException && error.code === 'feed_cursor_expired'
}

const isGone = (error: unknown) => isClosed(error) && !hasExpired(error)
