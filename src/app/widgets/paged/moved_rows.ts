import { moved } from '@/platform/touch/gestures'
import type { HeldPlace } from './held_place'
import type { RowPlace } from './row_window'

/** In pixels: whoever aims at a row misses its middle by as much. */
const slop = 8
/** In milliseconds: so long the finger may have been on its way. */
const reach = 500

/**
 * Keeps a finger that is on its way to one row from pressing another: what has moved takes no press at first, and
 * neither does what has come where other rows lay. Scrolling is no such move. A row that shrinks away moves those below
 * it until it is gone.
 */
export class MovedRows {
  readonly #box: HTMLElement
  /** Where each row lay when it last came to lie elsewhere, as if the member had not scrolled since the list opened. */
  #places: ReadonlyMap<string, RowPlace> = new Map()
  #movedAt = Number.NEGATIVE_INFINITY
  /** Between these, there were rows a moment ago. */
  #from = Number.POSITIVE_INFINITY
  #to = Number.NEGATIVE_INFINITY
  /** How far the list was scrolled, and how far by the member since it has opened. */
  #top = 0
  #ridden = 0

  constructor(readonly place: HeldPlace) {
    this.#box = place.list.parentElement!
  }

  /** To be called when the member may have scrolled. */
  scrolled() {
    const { top } = this.place
    const end = this.#box.scrollHeight - this.#box.clientHeight
    // A list that got shorter has moved its rows.
    const isCut = this.#top > end && top <= end
    if (!isCut) this.#ridden += top - this.#top
    this.#top = top
  }

  /** To be called after each change, before the browser paints it. */
  hold() {
    this.scrolled()
    this.place.hold()
    this.#top = this.place.top
  }

  /** To be called when the sizes of all `rows` are known. */
  look(rows: readonly RowPlace[]) {
    const { offset, list } = this.place
    const size = this.#box.clientHeight
    if (size === 0) return
    const above = this.#ridden - offset + placeOnPage(this.#box)
    const places = new Map<string, RowPlace>()
    for (const [i, row] of rows.entries()) {
      const [start, end] = [row.start + above, row.end + above]
      const last = this.#places.get(row.key)
      const hasMoved = last
        ? row.column !== last.column || Math.abs(start - last.start) >= slop
        : start >= this.#from && start < this.#to
      // A slow move counts, too, as soon as it adds up.
      places.set(row.key, last && !hasMoved ? last : { ...row, start, end })
      if (!hasMoved || row.start >= offset + size || row.end <= offset) continue
      this.#movedAt = performance.now()
      // Before the first one lies the room of those that are not in the page.
      moved(list.children[i + 1] as HTMLElement)
    }
    this.#places = places
    const isStill = performance.now() - this.#movedAt > reach
    const [from, to] = [(rows[0]?.start ?? 0) + above, (rows.at(-1)?.end ?? 0) + above]
    this.#from = isStill ? from : Math.min(from, this.#from)
    this.#to = isStill ? to : Math.max(to, this.#to)
  }
}

/** What comes above the whole list moves it, too. A page that slides in does not: its layout is done. */
function placeOnPage(element: Element | null): number {
  if (!(element instanceof HTMLElement)) return 0
  return element.offsetTop + placeOnPage(element.offsetParent)
}
