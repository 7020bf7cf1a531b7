import { provider } from '@/platform/container/container'
import { sessionLeaseProvider } from './auth/session'
import { Backoff } from './backoff'
import { reporter } from './errors/reporter'
import { UserFacingError } from './errors/user_facing_error'
import { isFinal } from './network/api_exception'
import { catchUpProvider } from './realtime/catch_up'

const pauses = [2_000, 5_000, 10_000, 30_000, 60_000]

interface Errand {
  run: () => Promise<unknown>
  readonly backoff: Backoff
}

/**
 * What the service is to hear though nobody waits for it, such as how far something was read. It is told again, more and
 * more seldom, until it was heard, also when its page has long been left. Of the same errand only the latest counts.
 */
export class Errands {
  readonly #running = new Map<string, Errand>()
  #isOver = false

  /** When the same errand is waiting already, this is a reason to try it again at once. */
  run(name: string, run: () => Promise<unknown>) {
    const same = this.#running.get(name)
    if (!same) return void this.#finish(name, { run, backoff: new Backoff(pauses) })
    same.run = run
    same.backoff.hurry()
  }

  hurry() {
    for (const { backoff } of this.#running.values()) backoff.hurry()
  }

  /** The session is over, and with it all errands that were run for it. */
  end() {
    this.#isOver = true
    for (const { backoff } of this.#running.values()) backoff.stop()
  }

  async #finish(name: string, errand: Errand) {
    this.#running.set(name, errand)
    while (!this.#isOver) {
      const { run } = errand
      const isDone = await run().then(
        () => true,
        error => {
          if (error instanceof UserFacingError) reporter.recordMessage(`${name} not told: ${error}`)
          else reporter.reportError(error, name)
          return isFinal(error) || !(error instanceof UserFacingError)
        },
      )
      // A newer errand of that name may have taken its place meanwhile.
      if (errand.run !== run) continue
      if (isDone) break
      await errand.backoff.pause()
    }
    this.#running.delete(name)
  }
}

export const errandsProvider = provider(
  'errands',
  ref => {
    ref.watch(sessionLeaseProvider)
    const errands = new Errands()
    ref.onDispose(() => errands.end())
    ref.listen(catchUpProvider, () => errands.hurry())
    return errands
  },
  { keepAlive: true },
)
