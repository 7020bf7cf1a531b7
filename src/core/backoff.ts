import { after } from '@/platform/time/timers'

/** About that long: phones that have lost the service together must not come back together. */
export const around = (milliseconds: number) => milliseconds * (0.75 + Math.random() / 2)

/** Pauses between attempts: longer after each failure in a row, and never the same on two phones. */
export class Backoff {
  #failures = 0
  #hasHope = false
  #pause: { end(): void; cancel(): void } | undefined

  constructor(private readonly delays: readonly number[]) {}

  /** Counts a failure, and gives the pause after it in milliseconds. */
  next(): number {
    return around(this.delays[Math.min(this.#failures++, this.delays.length - 1)]!)
  }

  pause(): Promise<void> {
    // The first pause is short, and keeps a crowd apart: nothing cuts it off in advance.
    const isOver = this.#hasHope && this.#failures > 0
    this.#hasHope = false
    const delay = this.next()
    if (isOver) return Promise.resolve()
    return new Promise(resolve => {
      const end = () => {
        this.#pause = undefined
        resolve()
      }
      this.#pause = { end, cancel: after(delay, end) }
    })
  }

  /** There is a reason to hope again: ends the pause at once, or the next one if an attempt still runs. */
  hurry() {
    this.#hasHope = !this.#pause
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
