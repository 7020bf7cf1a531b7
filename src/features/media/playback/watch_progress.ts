/** Follows how far a video was watched without a gap: who jumps to its end has not seen it. */
export class WatchProgress {
  #watched = 0
  /** Where it was a moment ago, while it played. */
  #last: number | undefined
  #isComplete = false

  /** True once: when the end is reached. */
  play(position: number, duration: number): boolean {
    if (duration <= 0 || this.#isComplete) return false
    const last = this.#last ?? position
    // It has started over.
    const to = position < last ? duration : position
    if (last <= this.#watched) this.#watched = Math.max(this.#watched, to)
    this.#last = position
    this.#isComplete = this.#watched >= duration
    return this.#isComplete
  }

  /** After a pause or a jump. */
  interrupt() {
    this.#last = undefined
  }
}
