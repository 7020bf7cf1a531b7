/**
 * Follows how far a video was watched without a gap: who jumps to its end has not seen it. Samples may be far apart, and
 * a wait between two of them is no gap: only a jump is.
 */
export class WatchProgress {
  /** All from the start to here. */
  #watched = 0
  #last = 0
  #isComplete = false

  /** It has played on to here. True once: when the end is reached. */
  play(position: number, duration: number): boolean {
    if (duration <= 0 || this.#isComplete) return false
    // Players are sometimes a little off, but not by half a film: it has started over.
    if (this.#last - position > duration / 2) {
      this.#extend(duration)
      this.#last = 0
    }
    this.#extend(position)
    this.#isComplete = this.#watched >= duration
    return this.#isComplete
  }

  /** It goes on from another place. */
  jump(position: number) {
    this.#last = position
  }

  #extend(to: number) {
    if (this.#last <= this.#watched) this.#watched = Math.max(this.#watched, to)
    this.#last = to
  }
}
