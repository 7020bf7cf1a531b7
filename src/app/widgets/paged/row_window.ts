/** The rows that are in the page, and the room that the others take before and after them. */
export interface RowWindow {
  readonly keys: readonly string[]
  readonly first: number
  /** One behind the last. */
  readonly end: number
  readonly before: number
  readonly after: number
}

/** The visible part of the list, in pixels from where the first row starts. */
export interface View {
  readonly start: number
  readonly size: number
}

/** How many screens are ready on either side of the visible one. */
const margin = 2

/** Moves the window of a long list. A row that was in the page once is remembered by its size, others are guessed. */
export class RowSizes {
  readonly #known = new Map<string, number>()
  #sum = 0

  set(key: string, size: number) {
    this.#sum += size - (this.#known.get(key) ?? 0)
    this.#known.set(key, size)
  }

  /** For a new list, or one whose rows changed: what is in the page and still in the list stays. */
  carryOver(last: RowWindow | undefined, keys: readonly string[]): RowWindow {
    const places = new Map(keys.map((key, place) => [key, place]))
    const there = last?.keys.slice(last.first, last.end) ?? []
    const kept = there.flatMap(key => places.get(key) ?? []).sort((a, b) => a - b)
    if (kept.length === 0) return this.#window(keys, 0, Math.min(2, keys.length))
    // One that went far away does not take all rows between with it.
    const middle = kept[kept.length >> 1]!
    const near = kept.filter(place => Math.abs(place - middle) <= there.length)
    // Who waits at the end sees the first of the new rows at once.
    const more = last?.end === last?.keys.length ? 1 : 0
    return this.#window(keys, near[0]!, Math.min(keys.length, near.at(-1)! + 1 + more))
  }

  /**
   * What can be seen comes at once; the rest follows little by little, so that no frame waits for many rows.
   * The same window when nothing is left to do.
   */
  next(now: RowWindow, { start, size }: View): RowWindow {
    const { keys } = now
    if (keys.length === 0 || size === 0) return now
    const starts = this.#starts(keys)
    const rowAt = (offset: number) =>
      Math.min(
        keys.length - 1,
        Math.max(
          0,
          starts.findLastIndex(each => each <= offset),
        ),
      )
    const seen = { first: rowAt(start), end: rowAt(start + size) + 1 }
    const wanted = { first: rowAt(start - margin * size), end: rowAt(start + (1 + margin) * size) + 1 }

    if (now.end < seen.first || now.first > seen.end) return this.#window(keys, seen.first, seen.end)
    // Rows that are not wanted any more go when others come: each change costs a frame.
    if (now.first <= wanted.first && now.end >= wanted.end) return now
    let first = Math.min(seen.first, Math.max(now.first, wanted.first))
    let end = Math.max(seen.end, Math.min(now.end, wanted.end))
    if (first >= now.first && end <= now.end) {
      const step = size / 2
      if (end < wanted.end) end = Math.min(wanted.end, rowAt(starts[end]! + step) + 1)
      else first = Math.max(wanted.first, rowAt(starts[first]! - step))
    }
    return this.#window(keys, first, end)
  }

  #window(keys: readonly string[], first: number, end: number): RowWindow {
    const starts = this.#starts(keys)
    return { keys, first, end, before: starts[first]!, after: starts[keys.length]! - starts[end]! }
  }

  /** Where each row starts, and where the last one ends. */
  #starts(keys: readonly string[]): number[] {
    const usual = this.#known.size > 0 ? this.#sum / this.#known.size : 160
    const starts = [0]
    for (const [place, key] of keys.entries()) starts.push(starts[place]! + (this.#known.get(key) ?? usual))
    return starts
  }
}
