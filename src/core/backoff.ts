import { after } from '@/platform/time/timers'

/** Pauses between attempts: longer after each failure in a row, and never the same on two phones. */
export class Backoff {
  #failures = 0
  #pause?: { end(): void; cancel(): void }

  constructor(private readonly delays: readonly number[]) {}

  pause(): Promise<void> {
    const delay = this.delays[Math.min(this.#failures++, this.delays.length - 1)]!
    return new Promise(end => {
      this.#pause = { end, cancel: after(delay * (0.75 + Math.random() / 2), end) }
    })
  }

  /** Ends the pause at once: there is a reason to hope again. */
  hurry() {
    this.#pause?.cancel()
    this.#pause?.end()
  }

  succeeded() {
    this.#failures = 0
  }

  /** Who waits in a pause never goes on. */
  stop() {
    this.#pause?.cancel()
  }
}
