import { reportProviderFailure } from '../errors/provider_failures'
import type { Picture } from './picture'
import type { Renewals } from './renewals'

/** Where else one view may find its picture, after an address that did not work. */
export class AddressSearch {
  readonly #failed = new Set<string>()

  constructor(private readonly renewals: Renewals) {}

  /** Undefined: nowhere, for now. */
  async after(failed: string, picture: Picture): Promise<string | undefined> {
    this.#failed.add(failed)
    // Another one was at hand from before, and the browser's copy of it has gone.
    if (!this.#failed.has(picture.url)) return picture.url
    const renewed = await this.renewals.addressOf(picture).catch(error => {
      reportProviderFailure('picture', error)
      return undefined
    })
    return renewed === undefined || this.#failed.has(renewed) ? undefined : renewed
  }

  /** What failed may have done so for want of a network. */
  startAnew() {
    this.#failed.clear()
  }
}
