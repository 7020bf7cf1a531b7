import { reporter } from '@/core/errors/reporter'
import { Turns } from '@/platform/time/turns'

/** Tells the viewers whether the host's microphone is on: in the order of the taps, and each time as it is by then. */
export class AnnouncedMicrophone {
  readonly #turns = new Turns()
  /** The viewers may not know how it is. */
  #isOwed = false

  /** `send` gives nothing when there is nobody to tell. */
  constructor(private readonly send: () => Promise<unknown> | undefined) {}

  tell() {
    void this.#turns.take('microphone', async () => {
      this.#isOwed = false
      await this.send()?.catch(error => {
        this.#isOwed = true
        reporter.recordMessage(`microphone not told to the viewers: ${error}`)
      })
    })
  }

  /** Makes up for what has failed. */
  tellIfOwed() {
    if (this.#isOwed) this.tell()
  }
}
