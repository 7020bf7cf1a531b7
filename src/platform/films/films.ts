import { provider } from '../container/container'
import { decodeExcerpt, type SoundExcerpt } from './excerpt'
import type { FilmEdit, FilmFacts, FinishedFilm, Span } from './film_edit'
import type { InspectedFilm, MixOrder, RenderedFilm } from './film_jobs'
import { FilmProblem } from './film_problem'
import { stillSize } from './film_size'
import { FilmWorkers } from './film_workers'
import { mixSound } from './mix'
import { stillsOf } from './stills'

export interface FilmOptions {
  readonly signal: AbortSignal
  readonly onProgress: (fraction: number) => void
}

export interface StillOptions {
  readonly signal: AbortSignal
  readonly onStill: (picture: Blob) => void
}

/** Turns films as phones take them into small ones that play anywhere. What it cannot do fails with a `FilmProblem`. */
export interface Films {
  /** Fails for a film of which nothing could be made. */
  inspect(film: Blob, signal: AbortSignal): Promise<FilmFacts>
  render(film: Blob, edit: FilmEdit, options: FilmOptions): Promise<FinishedFilm>
  /** Gives pictures of the film from these moments, each as soon as it is there. */
  look(film: Blob, times: readonly number[], options: StillOptions): Promise<void>
  /** How long what sounds in a file goes on; undefined when nothing does. */
  soundDuration(file: Blob, signal: AbortSignal): Promise<number | undefined>
  /** A piece of what sounds in a film or another file; undefined when nothing does. */
  hear(file: Blob, span: Span, signal: AbortSignal): Promise<AudioBuffer | undefined>
}

export const filmsProvider = provider<Films>('films', ref => {
  const workers = new FilmWorkers()
  ref.onDispose(() => workers.close())
  return {
    async inspect(film, signal) {
      const { sound, ...facts } = await workers.run<InspectedFilm>({ inspect: film }, signal)
      if (sound)
        await decodeExcerpt(sound).catch(() => {
          throw new FilmProblem('unreadable', 'SOUND_UNSUPPORTED')
        })
      return facts
    },

    async render(film, edit, { signal, onProgress }) {
      const listeners = { onProgress, mix: (order: MixOrder) => mixSound(order, edit) }
      const finished = await workers
        .run<RenderedFilm>({ render: film, edit }, signal, listeners)
        .finally(() => edit.layers?.close())
      if (finished.cover) return { ...finished, cover: finished.cover }
      for await (const cover of stillsOf(finished.content, [0], { signal })) return { ...finished, cover }
      throw new FilmProblem('noCover')
    },

    async look(film, times, { signal, onStill }) {
      const canLook = await workers.run<boolean>({ look: film, times }, signal, { onStill })
      if (!canLook)
        for await (const picture of stillsOf(film, times, { signal, sizeOf: stillSize })) onStill(picture)
    },

    soundDuration: (file, signal) => workers.run({ soundDuration: file }, signal),

    async hear(file, span, signal) {
      const excerpt = await workers.run<SoundExcerpt | undefined>({ cut: file, span }, signal)
      return excerpt && decodeExcerpt(excerpt)
    },
  }
})
