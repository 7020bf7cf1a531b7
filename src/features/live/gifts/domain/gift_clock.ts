import type { GiftDelivery } from './gift_delivery'

/** In milliseconds: nobody sees that the clock is wrong by less. */
const leastDoubt = 150
const mostQuestions = 3

interface Answer {
  readonly serverTime: Date
}

/**
 * The service's time on this phone, in milliseconds. An answer was written between question and arrival, and news before
 * they came: together they leave ever less room for doubt, and the middle of it is the time.
 */
export class GiftClock {
  /** The service's clock is ahead of `performance.now()` by so much at least, and at most. */
  #least = Number.NEGATIVE_INFINITY
  #most = Number.POSITIVE_INFINITY
  #isAsking = false

  get now() {
    const isOnlyTold = this.#most === Number.POSITIVE_INFINITY
    return performance.now() + (isOnlyTold ? this.#least : (this.#least + this.#most) / 2)
  }

  hear({ serverTime }: Answer, askedAt = Number.NEGATIVE_INFINITY) {
    const least = serverTime.getTime() - performance.now()
    const most = serverTime.getTime() - askedAt
    // The phone has slept, or a clock was put right.
    const isOther = least > this.#most || most < this.#least
    this.#least = isOther ? least : Math.max(least, this.#least)
    this.#most = isOther ? most : Math.min(most, this.#most)
  }

  /** Asks, and again while the way of the answers was too long to tell the time by. Nobody waits for that. */
  async ask<A extends Answer>(question: () => Promise<A>): Promise<A> {
    const once = async () => {
      const askedAt = performance.now()
      const answer = await question()
      this.hear(answer, askedAt)
      return answer
    }
    const answer = await once()
    void this.#askOn(once)
    return answer
  }

  async #askOn(once: () => Promise<unknown>) {
    if (this.#isAsking) return
    this.#isAsking = true
    try {
      for (let i = 1; i < mostQuestions && this.#most - this.#least > leastDoubt; i++) await once()
    } catch {
      // The clock goes by what it knows.
    } finally {
      this.#isAsking = false
    }
  }

  /** In milliseconds since the gift began. */
  elapsed({ startedAt }: GiftDelivery) {
    return Math.max(0, this.now - startedAt.getTime())
  }

  remaining(delivery: GiftDelivery) {
    return Math.max(0, delivery.item.gift.durationMs - this.elapsed(delivery))
  }
}
