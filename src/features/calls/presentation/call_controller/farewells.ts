import { reporter } from '@/core/errors/reporter'
import { UserFacingError } from '@/core/errors/user_facing_error'
import { ApiException } from '@/core/network/api_exception'
import { shared } from '@/core/runs'

/** What the service is still to hear of calls that are over. Until then it takes the next one for a second one. */
export class Farewells {
  readonly #unsaid = new Set<() => Promise<void>>()

  /** What gets no answer is said again later. */
  say(farewell: () => Promise<unknown>) {
    const say = shared(async () => {
      try {
        await farewell()
      } catch (error) {
        if (error instanceof UserFacingError)
          reporter.recordMessage(`call request not delivered, the server ends the call itself: ${error}`)
        else reporter.reportError(error, 'ending a call at the service')
        if (error instanceof ApiException && error.statusCode === undefined) return
      }
      this.#unsaid.delete(say)
    })
    this.#unsaid.add(say)
    void say()
  }

  /** Settles when the service knows all, or cannot be reached. */
  async said(): Promise<void> {
    await Promise.all([...this.#unsaid].map(say => say()))
  }
}
