import { Backoff } from '@/core/backoff'
import { reporter } from '@/core/errors/reporter'
import { ApiException } from '@/core/network/api_exception'
import { Controller, controllerFamily } from '@/platform/container/container'
import { FilmProblem } from '@/platform/films/film_problem'
import { type Films, filmsProvider } from '@/platform/films/films'
import { type Lifecycle, lifecycleProvider } from '@/platform/page/lifecycle'
import { acrossAbsences } from '../../data/across_absences'
import type { OpenedFilm } from '../../domain/edit/media_edit'
import { filmFailure } from '../../domain/film_failure'

interface Still {
  readonly time: number
  readonly picture: Blob
  readonly address: string
}

/** Pictures of a film from some of its moments, in whole microseconds. Each is shown when it is there. */
export class FilmStills extends Controller<readonly Still[]> {
  readonly #end = new AbortController()
  readonly #asked: number[] = []
  readonly #pauses = new Backoff([1_000, 3_000, 8_000, 30_000])
  readonly #first = Promise.withResolvers<void>()

  constructor(
    private readonly films: Pick<Films, 'look'>,
    private readonly film: OpenedFilm,
    private readonly lifecycle: Lifecycle,
  ) {
    super([])
    this.#first.promise.catch(() => {})
  }

  /** Asks for pictures from these moments, which are equally far apart, unless there are some nearly from there. */
  readonly ask = async (moments: readonly number[]) => {
    const near = (moments[1]! - moments[0]!) / 2
    // After the last picture there is none.
    const last = Math.max(0, this.film.duration - 100_000)
    const times = moments
      .map(moment => Math.round(Math.min(last, moment)))
      .filter(time => !this.#asked.some(asked => Math.abs(asked - time) < near))
    if (times.length === 0) return
    this.#asked.push(...times)
    try {
      await this.#look(times)
    } catch (error) {
      this.#first.reject(error)
      if (!this.#end.signal.aborted) reporter.reportError(error, 'film strip')
    }
  }

  async #look(times: readonly number[]): Promise<void> {
    const { signal } = this.#end
    let count = 0
    const onStill = (picture: Blob) => this.#show(times[count++]!, picture)
    try {
      await acrossAbsences(
        this.lifecycle,
        () => {
          count = 0
          return this.films.look(this.film.content, times, { signal, onStill })
        },
        // A phone may take the codecs from an app that is not in front.
        error => error instanceof FilmProblem && !signal.aborted,
      )
    } catch (error) {
      // Without a line, the code for this may be missing.
      if (signal.aborted || !(filmFailure(error) instanceof ApiException)) throw error
      await this.#pauses.pause()
      return this.#look(times)
    }
  }

  /** The picture that is nearest to a moment, as soon as there is any. */
  readonly near = async (time: number) => {
    await this.#first.promise
    return stillNear(this.state, time)!.picture
  }

  override dispose() {
    this.#end.abort()
    this.#pauses.stop()
    for (const { address } of this.state) URL.revokeObjectURL(address)
  }

  #show(time: number, picture: Blob) {
    if (this.#end.signal.aborted) return
    this.state = [...this.state, { time, picture, address: URL.createObjectURL(picture) }]
    this.#first.resolve()
  }
}

export const filmStillsProvider = controllerFamily(
  'filmStills',
  (ref, film: OpenedFilm) => new FilmStills(ref.read(filmsProvider), film, ref.read(lifecycleProvider)),
  // Without a line, it would go on asking for a film that nobody cuts any more.
  { endsWhenLeft: true },
)

export const stillNear = (stills: readonly Still[], time: number): Still | undefined =>
  stills.reduce<Still | undefined>(
    (best, still) => (best && Math.abs(best.time - time) <= Math.abs(still.time - time) ? best : still),
    undefined,
  )
