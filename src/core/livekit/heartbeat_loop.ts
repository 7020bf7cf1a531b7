import { after } from '@/platform/time/timers'

interface Heartbeat<T> {
  /** In milliseconds, from the end of one beat to the next. */
  readonly interval: number
  readonly immediately?: boolean
  /** Gives undefined when there was nothing to say. */
  readonly beat: () => Promise<T | undefined>
  readonly onResult: (answer: T) => unknown
  readonly onError: (error: unknown) => unknown
}

/** Tells the service again and again that somebody is still there. One beat at a time; late answers are dropped. */
export class HeartbeatLoop<T> {
  #current: Heartbeat<T> | undefined
  #isBeating = false
  #isNextAtOnce = false
  #cancel = () => {}

  /** Takes the place of the heartbeat that runs now. */
  start(heartbeat: Heartbeat<T>) {
    this.stop()
    this.#current = heartbeat
    this.#isNextAtOnce = heartbeat.immediately ?? false
    if (!this.#isBeating) this.#schedule()
  }

  stop() {
    this.#cancel()
    this.#current = undefined
  }

  #schedule() {
    const heartbeat = this.#current
    if (!heartbeat) return
    this.#cancel = after(this.#isNextAtOnce ? 0 : heartbeat.interval, () => void this.#beat(heartbeat))
    this.#isNextAtOnce = false
  }

  async #beat(heartbeat: Heartbeat<T>) {
    const isCurrent = () => this.#current === heartbeat
    this.#isBeating = true
    try {
      const answer = await heartbeat.beat()
      if (answer !== undefined && isCurrent()) await heartbeat.onResult(answer)
    } catch (error) {
      if (isCurrent()) await heartbeat.onError(error)
    } finally {
      this.#isBeating = false
      this.#schedule()
    }
  }
}
