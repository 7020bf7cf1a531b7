/**
 * Follows how far a video was watched without a gap: whoever jumps to its end has not seen it. `play` may be called
 * seldom: only a jump is a gap, not the time between two calls.
 */
export class WatchProgress {
  /** The position up to which everything was watched. */
  #watched = 0
  #last = 0
  #isComplete = false

  /** The video has played on to `position`. Returns true once, when all of it was watched. */
  play(position: number, duration: number): boolean {
    if (duration <= 0 || this.#isComplete) return false
    // A position is sometimes a little off, but not by half a film: the video has started over.
    if (this.#last - position > duration / 2) {
      this.#extend(duration)
      this.#last = 0
    }
    this.#extend(position)
    this.#isComplete = this.#watched >= duration
    return this.#isComplete
  }

  /** The video goes on from another place. */
  jump(position: number) {
    this.#last = position
  }

  #extend(to: number) {
    if (this.#last <= this.#watched) this.#watched = Math.max(this.#watched, to)
    this.#last = to
  }
}
