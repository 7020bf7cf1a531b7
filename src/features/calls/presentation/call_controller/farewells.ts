import { reporter } from '@/core/errors/reporter'
import { UserFacingError } from '@/core/errors/user_facing_error'
import { after } from '@/platform/time/timers'

/** In milliseconds: how long a new call waits for the end of the last one to be heard. */
const patience = 5_000

/** What the service is still to hear of calls that are over. Until then it takes the next one for a second one. */
export class Farewells {
  readonly #unsaid = new Set<Promise<void>>()

  /** `hurry`: asks what was sent to go out now, and settles when it has, or soon. */
  constructor(private readonly hurry: () => Promise<void>) {}

  say(farewell: Promise<unknown>) {
    const said = farewell
      .then(
        () => {},
        error => {
          if (error instanceof UserFacingError)
            reporter.recordMessage(`call request refused, the server ends the call itself: ${error}`)
          else reporter.reportError(error, 'ending a call at the service')
        },
      )
      .finally(() => this.#unsaid.delete(said))
    this.#unsaid.add(said)
  }

  /** Settles when the service knows all, or soon, when it cannot be reached. */
  said(): Promise<void> {
    return new Promise(settle => {
      const stopWaiting = after(patience, settle)
      void Promise.all([this.hurry(), ...this.#unsaid]).then(() => {
        stopWaiting()
        settle()
      })
    })
  }
}
