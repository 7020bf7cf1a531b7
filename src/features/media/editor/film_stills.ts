import { reporter } from '@/core/errors/reporter'
import { Controller, controllerFamily } from '@/platform/container/container'
import { type Films, filmsProvider } from '@/platform/video/films'
import type { OpenedFilm } from '../domain/edit/media_edit'

const count = 12

/** A few pictures along a film, by their addresses: each is shown when it is there. */
export class FilmStills extends Controller<readonly string[]> {
  readonly #end = new AbortController()
  readonly #first = Promise.withResolvers<Blob>()

  constructor(films: Pick<Films, 'look'>, film: OpenedFilm) {
    super([])
    this.#first.promise.catch(() => {})
    // After the last picture there is none.
    const last = Math.max(0, film.duration - 100_000)
    const times = Array.from({ length: count }, (_, i) => Math.round((i * last) / (count - 1)))
    const { signal } = this.#end
    films.look(film.content, times, { signal, onStill: this.#show }).catch(error => {
      this.#first.reject(error)
      if (!signal.aborted) reporter.reportError(error, 'film strip')
    })
  }

  readonly first = () => this.#first.promise

  override dispose() {
    this.#end.abort()
    for (const address of this.state) URL.revokeObjectURL(address)
  }

  readonly #show = (picture: Blob) => {
    if (this.#end.signal.aborted) return
    this.#first.resolve(picture)
    this.state = [...this.state, URL.createObjectURL(picture)]
  }
}

export const filmStillsProvider = controllerFamily(
  'filmStills',
  (ref, film: OpenedFilm) => new FilmStills(ref.read(filmsProvider), film),
)

/** The still that is nearest to a moment, if it has come already. */
export const stillAt = (stills: readonly string[], time: number, { duration }: OpenedFilm) =>
  stills[Math.round((time / duration) * (count - 1))]
