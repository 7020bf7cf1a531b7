import { family } from '@/platform/container/container'
import { askBeforeLeaving } from '@/platform/leaving'

/**
 * What a member has shared and that has not arrived yet. It goes on in their name while another account of this phone
 * is used; only their sign-out ends it.
 */
export class Errands {
  readonly #end = new AbortController()
  readonly givenUp = this.#end.signal
  #running = 0

  get isAnyLeft(): boolean {
    return this.#running > 0
  }

  /** Until the returned function is called, the member is asked before they end it. */
  begin(): () => void {
    this.#running++
    const stopAsking = askBeforeLeaving()
    return () => {
      this.#running--
      stopAsking()
    }
  }

  giveUp() {
    this.#end.abort()
  }
}

export const errandsProvider = family(
  'errands',
  (ref, _userId: string | undefined) => {
    const errands = new Errands()
    ref.onDispose(() => errands.giveUp())
    return errands
  },
  { keepAlive: true },
)
