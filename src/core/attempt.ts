class IsOver extends Error {}

/**
 * Something that takes time, and may be over before it is done: a call, the way into a stream. It is the one gate for all
 * that belongs to it: whoever waits by `still` goes no further once it is over. What it holds is given back by `atEnd`,
 * also what comes too late.
 */
export class Attempt {
  readonly #ends: (() => void)[] = []
  #isOver = false

  get isOver() {
    return this.#isOver
  }

  /** Gives the result of the work, or throws if this has ended meanwhile. */
  async still<T>(work: Promise<T>): Promise<T> {
    const result = await work
    if (this.#isOver) throw new IsOver()
    return result
  }

  /** Runs `end` when this is over; at once, if it is. */
  atEnd(end: () => void) {
    if (this.#isOver) end()
    else this.#ends.push(end)
  }

  end() {
    if (this.#isOver) return
    this.#isOver = true
    for (const end of this.#ends.reverse()) end()
  }
}
