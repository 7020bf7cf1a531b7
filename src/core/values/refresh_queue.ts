/**
 * Runs one refresh at a time. Who asks while one runs may know of something that it misses: all of them share
 * one more run after it.
 */
export class RefreshQueue {
  #running: Promise<void> | undefined
  #next: Promise<void> | undefined

  constructor(private readonly refresh: () => Promise<void>) {}

  request(): Promise<void> {
    if (this.#running) return (this.#next ??= this.#running.then(this.#runNext, this.#runNext))
    this.#running = this.refresh().finally(() => {
      this.#running = undefined
    })
    return this.#running
  }

  readonly #runNext = () => {
    this.#next = undefined
    return this.request()
  }
}
