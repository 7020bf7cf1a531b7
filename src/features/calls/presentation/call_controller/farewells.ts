import { reporter } from '@/core/errors/reporter'
import { UserFacingError } from '@/core/errors/user_facing_error'

/** What the service is still to hear of calls that are over. Until then it takes the next one for a second one. */
export class Farewells {
  #all: Promise<unknown> = Promise.resolve()

  /** Never fails: what is not delivered, the service finds out by itself. */
  say(farewell: Promise<unknown>) {
    const said = farewell.catch(error => {
      if (error instanceof UserFacingError)
        reporter.recordMessage(`call request not delivered, the server ends the call itself: ${error}`)
      else reporter.reportError(error, 'ending a call at the service')
    })
    this.#all = Promise.all([this.#all, said])
  }

  /** Settles when nothing is left to say. */
  async said(): Promise<void> {
    let all: unknown
    while (all !== this.#all) {
      all = this.#all
      await all
    }
  }
}
