/** Runs what has the same name one at a time, in the order of the calls. A failure stops nobody behind it. */
export class Turns {
  readonly #last = new Map<unknown, Promise<unknown>>()

  take<T>(name: unknown, run: () => Promise<T>): Promise<T> {
    const turn = (this.#last.get(name) ?? Promise.resolve()).then(run)
    const end = turn
      .catch(() => {})
      .then(() => {
        if (this.#last.get(name) === end) this.#last.delete(name)
      })
    this.#last.set(name, end)
    return turn
  }

  /** Runs after those who wait already. It holds up nobody, so it may only look. */
  async lookAfter<T>(name: unknown, look: () => Promise<T>): Promise<T> {
    await this.#last.get(name)
    return look()
  }
}
