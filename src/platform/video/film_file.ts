import { Controller, controllerFamily } from '../container/container'

class FilmFile extends Controller<string | undefined> {
  constructor(address: string) {
    super(undefined)
    void this.#load(address)
  }

  async #load(address: string) {
    const film = await fetch(address)
      .then(answer => (answer.ok ? answer.blob() : undefined))
      .catch(() => undefined)
    if (film && this.isCurrent) this.state = URL.createObjectURL(film)
  }

  override dispose() {
    if (this.state !== undefined) URL.revokeObjectURL(this.state)
  }
}

/**
 * A short film of the app's own, whole, under an address that plays anywhere: Safari plays nothing that a service
 * worker has kept unless it answers by parts. Undefined when there is no way to get it now.
 */
export const filmFileProvider = controllerFamily('filmFile', (_, address: string) => new FilmFile(address))
