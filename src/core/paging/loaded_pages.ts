import type { Page } from '../network/page'
import { sameData } from '../records/same_data'

/** Where a page lies among the rows: it ends where the next one starts. */
export interface PagePlace {
  /** Leads the service to this place; undefined at the top of the list. */
  readonly cursor: string | undefined
  start: number
  /** By the steady clock. */
  askedAt: number
  /** Rows are missing before this page: nobody reads on past that, and so it is asked for when its start is reached. */
  isCutOff?: boolean
}

/** The rows on the screen: the first, and one behind the last. */
export interface RowsInView {
  readonly first: number
  readonly end: number
}

/** Something unknown may lie at a place: it counts as never asked for. */
const never = Number.NEGATIVE_INFINITY

/**
 * The rows of a list that were loaded so far, and how to ask again for each part of them. The list lives on
 * meanwhile: rows come and go, and a page that is asked for again seldom ends where it ended before.
 */
export class LoadedPages<T> {
  rows: readonly T[]
  nextCursor: string | undefined
  #places: PagePlace[]

  constructor(
    private readonly keyOf: (row: T) => string,
    firstPage: Page<T>,
    askedAt = never,
  ) {
    this.rows = this.#unique(firstPage.items)
    this.nextCursor = firstPage.nextCursor
    this.#places = [{ cursor: undefined, start: 0, askedAt }]
  }

  get top(): PagePlace {
    return this.#places[0]!
  }

  append(page: Page<T>, askedAt: number) {
    this.#places.push({ cursor: this.nextCursor, start: this.rows.length, askedAt })
    this.startOver(page)
  }

  /** Adds the list's first page behind the rows: their cursor is worth nothing any more, but they are being read. */
  startOver(page: Page<T>) {
    this.rows = this.#unique([...this.rows, ...page.items])
    this.nextCursor = page.nextCursor
  }

  change(change: (rows: readonly T[]) => readonly T[]) {
    const before = this.rows
    this.rows = this.#unique(change(before))
    this.#follow(this.#places, before)
  }

  /**
   * The page that most needs to be asked for again, among those last asked for until a moment: on the screen the
   * oldest, then the top. All others wait until they are reached.
   */
  mostDoubtful(doubtedAt: number, view?: RowsInView): PagePlace | undefined {
    const isInView = ({ start, isCutOff }: PagePlace, i: number) => {
      if (!view) return true
      const end = isCutOff ? start + 1 : Math.max(this.#places[i + 1]?.start ?? this.rows.length, start + 1)
      return start < view.end && end > view.first
    }
    const isDoubtful = ({ askedAt }: PagePlace) => askedAt <= doubtedAt
    const seen = this.#places.filter(isInView).filter(isDoubtful)
    if (seen.length > 0) return seen.reduce((a, b) => (b.askedAt < a.askedAt ? b : a))
    return isDoubtful(this.top) ? this.top : undefined
  }

  /** The page's cursor leads nowhere any more: its rows belong to the page before from now on. */
  forget(place: PagePlace) {
    if (place !== this.top) this.#places = this.#places.filter(each => each !== place)
  }

  /** Takes in what the service says now about this page. */
  renew(place: PagePlace, page: Page<T>, askedAt: number, view?: RowsInView) {
    const { rows, keyOf } = this
    const known = new Map(rows.map(row => [keyOf(row), row]))
    // What says the same stays the same object, and is not drawn again.
    const items = page.items.map(row => {
      const before = known.get(keyOf(row))
      return sameData(before, row) ? before! : row
    })
    const news = new Map(items.map(row => [keyOf(row), row]))
    const isOld = (row: T) => !news.has(keyOf(row))
    const covered = rowsCovered(rows.slice(place.start).map(isOld), news.size)
    const end = place.start + covered
    // So much is new that nothing joins: what follows is better loaded again, unless somebody has read on there.
    const isRead = view !== undefined && view.first > place.start
    const isCut = covered === 0 && !isRead
    const below = page.nextCursor === undefined || isCut ? [] : rows.slice(end).filter(isOld)
    const above = rows.slice(0, place.start).map(row => news.get(keyOf(row)) ?? row)
    this.rows = this.#unique([...above, ...items, ...below])

    const index = this.#places.indexOf(place)
    const later = this.#places.splice(index + 1)
    const lastAskedAt = (later.findLast(({ start }) => start <= end) ?? place).askedAt
    place.askedAt = askedAt
    place.isCutOff = false
    if (below.length === 0) {
      this.nextCursor = page.nextCursor
      return
    }
    // What follows is asked for by the new cursor from now on, so that nothing is lost in between.
    const start = this.rows.length - below.length
    const joins = covered > 0 && keyOf(rows[end - 1]!) === keyOf(items.at(-1)!)
    const rest = later.filter(({ start }) => start > end)
    this.#follow(rest, rows, start)
    const next = { cursor: page.nextCursor, start, askedAt: joins ? lastAskedAt : never }
    this.#places.push({ ...next, isCutOff: covered === 0 }, ...rest)
    // A row that was here and is gone may stand further down, in a page that could not show it twice.
    if (rows.slice(place.start, end).some(isOld))
      for (const each of this.#places.slice(index + 1)) each.askedAt = never
  }

  /** After a change, each page still starts behind the rows that were before it. */
  #follow(places: readonly PagePlace[], before: readonly T[], least = 0) {
    const now = new Map(this.rows.map((row, i) => [this.keyOf(row), i]))
    let start = least
    let seen = 0
    for (const place of places) {
      for (; seen < place.start; seen++)
        start = Math.max(start, (now.get(this.keyOf(before[seen]!)) ?? -1) + 1)
      place.start = start
    }
  }

  #unique(rows: readonly T[]): readonly T[] {
    const keys = new Set<string>()
    return rows.filter(row => keys.size < keys.add(this.keyOf(row)).size)
  }
}

/** How many of the old rows a new page stands for. One that came from far below has moved, and says nothing. */
function rowsCovered(isOld: readonly boolean[], pageSize: number): number {
  const found = isOld.flatMap((old, i) => (old ? [] : i + 1))
  const isAlone = (i: number) => found[i]! - (found[i - 1] ?? 0) > pageSize
  let last = found.length - 1
  while (last >= 0 && isAlone(last)) last--
  return found[last] ?? 0
}
