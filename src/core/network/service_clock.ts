import { provider } from '@/platform/container/container'
import type { Step } from '@/platform/http/http'
import { deviceStoreProvider, type LocalStore } from '../storage/local_store'

const key = 'service-clock'
/** In milliseconds: a smaller change is not worth a note. */
const noticeable = 2_000

/** The time as the service has it, to about a second: the clock of a phone may be minutes off. */
export class ServiceClock {
  /** By how many milliseconds the service's clock is ahead of the phone's. */
  #ahead = 0
  #isKnown = false
  /** What the phone remembers. Unknown at first: its clock may have been set right while the app was closed. */
  #noted = Number.NaN

  constructor(private readonly store: Pick<LocalStore, 'read' | 'write'>) {}

  now() {
    return Date.now() + this.#ahead
  }

  /** For what is compared much later, when the phone's clock may have been set right. Undefined before the first answer. */
  readonly lastingNow = () => (this.#isKnown ? this.now() : undefined)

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
    if (!Number.isNaN(written)) this.#isAhead(written - Date.now())
    return answer
  }

  #isAhead(ahead: number) {
    this.#ahead = ahead
    this.#isKnown = true
    if (Math.abs(ahead - this.#noted) < noticeable) return
    this.#noted = ahead
    void this.store.write(key, { ahead })
  }

  /** For the service worker, which gets no answers: what the page has found out last. */
  async recall() {
    const { ahead } = (await this.store.read(key)) ?? {}
    if (typeof ahead === 'number') this.#ahead = ahead
  }
}

export const serviceClockProvider = provider(
  'serviceClock',
  ref => new ServiceClock(ref.read(deviceStoreProvider)),
  { keepAlive: true },
)
