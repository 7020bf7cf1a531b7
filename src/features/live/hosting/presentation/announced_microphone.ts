import { reporter } from '@/core/errors/reporter'
import { Turns } from '@/platform/time/turns'

/** Tells the viewers whether the host's microphone is on: in the order of the taps, and each time as it is by then. */
export class AnnouncedMicrophone {
  readonly #turns = new Turns()
  /** How often there was something to tell, and up to where the viewers know of it. */
  #changes = 0
  #told = 0

  /** The viewers may not know how it is: this phone knows better than the service. */
  get isOwed() {
    return this.#told < this.#changes
  }

  /** `send` gives nothing when there is nobody to tell. */
  tell(send: () => Promise<unknown> | undefined) {
    const change = ++this.#changes
    void this.#turns.take('microphone', async () => {
      try {
        const sent = send()
        if (!sent) return
        await sent
        this.#told = change
      } catch (error) {
        reporter.recordMessage(`microphone not told to the viewers: ${error}`)
      }
    })
  }
}
