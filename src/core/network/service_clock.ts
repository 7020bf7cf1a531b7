import { provider } from '@/platform/container/container'
import type { Step } from '@/platform/http/http'

/** The time as the service has it, to about a second: the clock of a phone may be minutes off. */
export class ServiceClock {
  /** By how many milliseconds the service's clock is ahead of the phone's. */
  #ahead = 0

  now() {
    return Date.now() + this.#ahead
  }

  /** A moment of the phone's clock, by that of the service. */
  at(moment: Date) {
    return moment.getTime() + this.#ahead
  }

  /** A moment of the service's clock, by that of the phone: what members compare with the time on their screen. */
  here(moment: Date) {
    return new Date(moment.getTime() - this.#ahead)
  }

  /** Each answer tells when it was written. */
  readonly follow: Step = async (request, next) => {
    const answer = await next(request)
    const written = Date.parse(answer.headers.get('date') ?? '')
    if (!Number.isNaN(written)) this.#ahead = written - Date.now()
    return answer
  }
}

export const serviceClockProvider = provider('serviceClock', () => new ServiceClock(), { keepAlive: true })
