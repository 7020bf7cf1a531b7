import { Controller, controllerFamily } from '@/platform/container/container'
import { keepTrue, Upkeep } from '../values/upkeep'
import type { Picture } from './picture'
import { type Renewals, renewalsProvider } from './renewals'

export interface Attempt {
  /** Where to load it from. Absent: from where the view has it. */
  readonly address?: string
  /** Counts the attempts: with another number the view loads again, also from the same address. */
  readonly number: number
  /** No address works now. */
  readonly isLost: boolean
}

/**
 * Where else one view may find its picture when it did not load. What is found nowhere is tried again, more and more
 * seldom, as long as somebody looks.
 */
export class PictureSearch extends Controller<Attempt> {
  readonly upkeep = new Upkeep(() => (this.state.isLost ? () => this.#startAnew() : undefined))
  readonly #failed = new Set<string>()
  #picture: Picture | undefined
  /** Ends the check that upkeep waits for, once the view has loaded the picture or failed to. */
  #outcome: { resolve(): void; reject(why: unknown): void } | undefined

  constructor(private readonly renewals: Pick<Renewals, 'addressOf'>) {
    super({ number: 0, isLost: false })
  }

  /** The view could not load the picture from this address. */
  async failed(address: string, picture: Picture) {
    this.#picture = picture
    this.#failed.add(address)
    // A remembered address has failed, since the browser's copy has gone: the picture's own one is left to try.
    if (!this.#failed.has(picture.url)) return this.#load(picture.url)
    let why: unknown
    const renewed = await this.renewals.addressOf(picture).catch(error => {
      why = error
      this.reportFailure(error)
    })
    if (renewed !== undefined && !this.#failed.has(renewed)) return this.#load(renewed)
    this.state = { ...this.state, isLost: true }
    if (this.#outcome) this.#outcome.reject(why)
    else this.upkeep.failed(why)
    this.#outcome = undefined
  }

  found() {
    this.#failed.clear()
    this.#outcome?.resolve()
    this.#outcome = undefined
    this.upkeep.lookAgain()
  }

  /** The picture's record was read again, and may have told another address. */
  hear(picture: Picture) {
    this.#picture = picture
    if (this.state.isLost) this.upkeep.mayHaveChanged()
  }

  override dispose() {
    this.upkeep.stop()
  }

  #startAnew() {
    this.#failed.clear()
    this.#load(this.#picture!.url)
    return new Promise<void>((resolve, reject) => {
      this.#outcome = { resolve, reject }
    })
  }

  #load(address: string) {
    this.state = { address, number: this.state.number + 1, isLost: false }
  }
}

/** The search of one view, by a name of its own. */
export const pictureSearchProvider = controllerFamily('pictureSearch', (ref, _view: string) => {
  const search = new PictureSearch(ref.watch(renewalsProvider))
  keepTrue(ref, search)
  return search
})
