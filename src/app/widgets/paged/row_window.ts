/** The rows that are in the page, and the room that the others take before and after them. */
export interface RowWindow {
  readonly keys: readonly string[]
  readonly first: number
  /** The place after the last row in the page. */
  readonly end: number
  readonly before: number
  readonly after: number
}

/** Where a row lies: from the start of the list to its own start and end, in pixels, and how many are beside it. */
export interface RowPlace {
  readonly key: string
  readonly column: number
  readonly start: number
  readonly end: number
}

/** The visible part of the list, in pixels from where the first row starts. */
export interface View {
  readonly start: number
  readonly size: number
}

/** How many screens are ready on either side of the visible one. */
const margin = 2

/**
 * Moves the window of a long list. A row that was in the page once is remembered by its size, others are guessed.
 * In a grid, the window holds whole lines.
 */
export class RowSizes {
  readonly #known = new Map<string, number>()
  #sum = 0
  /** How much can be seen, in pixels. */
  #screen = 0

  constructor(readonly columns = 1) {}

  /** The size of a row; undefined before the row was ever in the page. */
  get(key: string) {
    return this.#known.get(key)
  }

  set(key: string, size: number) {
    this.#sum += size - (this.#known.get(key) ?? 0)
    this.#known.set(key, size)
  }

  /** The window of a new list, or of one whose rows changed: what is in the page and still in the list stays. */
  carryOver(last: RowWindow | undefined, keys: readonly string[], opening = 0): RowWindow {
    const places = new Map(keys.map((key, place) => [key, place]))
    const there = last?.keys.slice(last.first, last.end) ?? []
    const kept = there.flatMap(key => places.get(key) ?? []).sort((a, b) => a - b)
    if (kept.length === 0) {
      const first = Math.max(0, Math.min(opening, keys.length - 2))
      return this.#window(keys, first, first + 2)
    }
    // A row that has moved far away must not bring all rows between into the page.
    const middle = kept[kept.length >> 1]!
    const near = kept.filter(place => Math.abs(place - middle) <= there.length)
    // Whoever waits at the end sees new rows at once: a window that went after them would be drawn again each time.
    const more = last?.end === last?.keys.length ? Math.max(1, Math.floor(this.#screen / this.#usual)) : 0
    return this.#window(keys, near[0]!, near.at(-1)! + 1 + more)
  }

  /**
   * What can be seen comes at once; the rest follows little by little, so that no frame waits for many rows.
   * The same window when nothing is left to do.
   */
  next(now: RowWindow, view: View): RowWindow {
    const { keys } = now
    const { size } = view
    if (keys.length === 0 || size === 0) return now
    this.#screen = size
    const starts = this.#starts(keys)
    // The room before the first row was guessed at when it came: since then, sizes became known.
    const start = view.start - now.before + starts[now.first]!
    /** The first row of the line at this offset. */
    const rowAt = (offset: number) => {
      const place = starts.findLastIndex(each => each <= offset)
      return this.#lineOf(Math.min(keys.length - 1, Math.max(0, place)))
    }
    const seenFrom = (from: number) => ({ first: rowAt(from), end: rowAt(from + size) + 1 })
    const seen = seenFrom(start)
    const within = (margin: number) => ({
      first: rowAt(start - margin * size),
      end: rowAt(start + (1 + margin) * size) + 1,
    })
    const wanted = within(margin)
    const most = within(margin + 1)

    if (now.end < seen.first || now.first > seen.end) {
      const { first, end } = seenFrom(view.start)
      return this.#window(keys, first, end)
    }
    // Rows that are not wanted any more go when others come, or when they fill a screen: each change costs a frame.
    const isWhole = now.first <= wanted.first && now.end >= wanted.end
    if (isWhole && now.first >= most.first && now.end <= most.end) return now
    let first = Math.min(seen.first, Math.max(now.first, wanted.first))
    let end = Math.max(seen.end, Math.min(now.end, wanted.end))
    if (first >= now.first && end <= now.end) {
      const step = size / 2
      if (end < wanted.end) end = Math.min(wanted.end, rowAt(starts[end]! + step) + 1)
      else first = Math.max(wanted.first, rowAt(starts[first]! - step))
    }
    return this.#window(keys, first, end)
  }

  /** Where the rows of the window lie. */
  places({ keys, first, end, before }: RowWindow): readonly RowPlace[] {
    let line = { start: before, end: before }
    return keys.slice(first, end).map((key, i) => {
      const column = i % this.columns
      if (column === 0) line = { start: line.end, end: line.end + (this.#known.get(key) ?? this.#usual) }
      return { key, column, ...line }
    })
  }

  #lineOf = (place: number) => place - (place % this.columns)

  #window(keys: readonly string[], from: number, to: number): RowWindow {
    const starts = this.#starts(keys)
    const first = this.#lineOf(from)
    const end = Math.min(keys.length, this.#lineOf(to + this.columns - 1))
    return { keys, first, end, before: starts[first]!, after: starts[keys.length]! - starts[end]! }
  }

  /** The size of a row that was never in the page. */
  get #usual() {
    return this.#known.size > 0 ? this.#sum / this.#known.size : 160
  }

  /** Where each row starts, and where the last line ends. */
  #starts(keys: readonly string[]): number[] {
    const usual = this.#usual
    const starts: number[] = []
    let end = 0
    for (const [place, key] of keys.entries()) {
      const isNewLine = place % this.columns === 0
      starts.push(isNewLine ? end : starts[place - 1]!)
      if (isNewLine) end += this.#known.get(key) ?? usual
    }
    return [...starts, end]
  }
}
