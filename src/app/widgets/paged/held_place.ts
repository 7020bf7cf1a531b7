import { whenScrollRests } from '@/platform/touch/scroll_rest'

/**
 * Where a list opens: at its first row, at its last one, or with the row of this key at the top of the screen. In a
 * list that opens at its end, or `growsAtEnd`, whoever has come to the end stays there.
 */
export type ListStart = 'top' | 'end' | { readonly key: string; readonly growsAtEnd?: boolean }

/**
 * Keeps the line under the eye where it is while rows above it come, go and change their size. Safari does not do that
 * before version 27, and no browser does it at the very top, or when many rows come at once: so it is done here.
 *
 * While a finger or its swing moves the list, an iPhone does not let anybody else scroll it: until it rests, the rows
 * are shifted instead.
 */
export class HeldPlace {
  readonly #box: HTMLElement
  /** The rows that were in view, and how far each of them lay below the start of what scrolls. */
  #rows: readonly (readonly [row: HTMLElement, place: number])[] = []
  #isAtEnd: boolean
  /** The height of what can be seen, and how far it was scrolled, when these rows were noted. */
  #height = 0
  #top = 0
  #isMoving = false
  /** By how much the list was scrolled, and its rows were shifted, since then to keep these rows in view. */
  #scrolled = 0
  #shift = 0
  /** Less than a pixel, which some browsers cannot scroll by: kept, since many of them would add up. */
  #owed = 0
  /** Where this class has scrolled to, until the browser tells of it: that was not the member. */
  #own: number | undefined

  constructor(
    readonly list: HTMLElement,
    readonly start: ListStart,
  ) {
    this.#box = list.parentElement!
    // The browser must not hold the place as well: it would hold on to what lies below the rows.
    this.#box.style.overflowAnchor = 'none'
    this.#isAtEnd = start === 'end'
  }

  /** From the start of what scrolls to the top of what can be seen, in pixels. */
  get top() {
    return this.#box.scrollTop + this.#shift
  }

  /** The same from the first row. */
  get offset() {
    return this.top - this.list.offsetTop
  }

  /** Puts a row at the top of the screen. */
  open(row: HTMLElement) {
    this.#rows = [[row, this.#box.scrollTop]]
    this.#height = this.#box.clientHeight
    this.hold()
  }

  /** To be called after each change, before the browser paints it. */
  readonly hold = () => {
    if (this.#isAtEnd && this.#isLeavingEnd) this.#note()
    if (this.#isAtEnd) {
      this.#put(0)
      this.#scrollTo(this.#box.scrollHeight)
      return this.#note()
    }
    const held = this.#rows.find(([row]) => row.isConnected)
    if (!held) return this.#note()
    const [row, place] = held
    // A keyboard covers the list from below: whoever writes goes on seeing the rows right above the field.
    const covered = this.#growsAtEnd ? this.#height - this.#box.clientHeight : 0
    const missing = this.#placeOf(row) + this.#shift - place - this.#scrolled + covered
    this.#owed = 0
    if (this.#isMoving) return this.#put(missing)
    this.#put(0)
    this.#scrolled += this.#scrollTo(this.#box.scrollTop + missing)
    if (covered) return this.#note()
    // A list that is shorter than the screen cannot scroll.
    const rest = this.#placeOf(row) - place - this.#scrolled
    if (rest >= 1) this.#put(rest)
    else if (rest > -1) this.#owed = rest
  }

  /** Follows the member's finger. Returns what ends it. */
  follow() {
    const box = this.#box
    const scrolled = () => {
      const isOwn = box.scrollTop === this.#own
      this.#own = undefined
      if (isOwn) return
      this.#isMoving = true
      this.#note()
    }
    box.addEventListener('scroll', scrolled, { passive: true })
    const stop = whenScrollRests(box, () => {
      this.#isMoving = false
      this.hold()
    })
    return () => {
      box.removeEventListener('scroll', scrolled)
      stop()
    }
  }

  get #growsAtEnd(): boolean {
    return this.start === 'end' || (typeof this.start === 'object' && this.start.growsAtEnd === true)
  }

  /** Somebody has begun to scroll, and the browser tells of it only with its next frame. */
  get #isLeavingEnd() {
    const { scrollTop, clientHeight, scrollHeight } = this.#box
    return scrollTop < this.#top && scrollTop + clientHeight < scrollHeight - 1
  }

  #placeOf(row: HTMLElement) {
    return row.getBoundingClientRect().top - this.#box.getBoundingClientRect().top + this.#box.scrollTop
  }

  /** Returns by how much the scroller has moved. */
  #scrollTo(to: number) {
    const before = this.#box.scrollTop
    this.#box.scrollTop = to
    const moved = this.#box.scrollTop - before
    // Also without a move: when rows get smaller, the browser has scrolled already, and will tell of that, too.
    this.#own = before + moved
    return moved
  }

  #put(shift: number) {
    if (shift === this.#shift) return
    this.#shift = shift
    this.list.style.translate = shift ? `0 ${-shift}px` : ''
  }

  #note() {
    const { scrollTop, clientHeight, scrollHeight } = this.#box
    this.#isAtEnd = this.#growsAtEnd && scrollTop + clientHeight >= scrollHeight - 1
    this.#height = clientHeight
    this.#top = scrollTop
    this.#scrolled = 0
    this.#rows = []
    // No row is held for whoever is at the top of a list that opens there: they see what comes above.
    if (this.start === 'top' && scrollTop <= 0 && !this.#shift) return
    const rows: [HTMLElement, number][] = []
    for (const row of this.list.querySelectorAll<HTMLElement>(':scope > :not([aria-hidden])')) {
      const place = this.#placeOf(row)
      if (place >= scrollTop + clientHeight) break
      if (place + row.offsetHeight > scrollTop) rows.push([row, place - this.#owed])
    }
    this.#rows = rows
  }
}
