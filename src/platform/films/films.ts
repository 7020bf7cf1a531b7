import { provider } from '../container/container'
import type { PhotoEdit } from '../photos/photo_edit'
import { decodeExcerpt, type SoundExcerpt } from './excerpt'
import { FilmProblem, type FilmProblemKind } from './film_problem'
import { stillSize } from './film_size'
import { FilmWorkers } from './film_workers'
import { mixSound } from './mix'
import { stillsOf } from './stills'

/** Part of a film or a sound. Times here are whole microseconds: a mere rounding would count as a change. */
export interface Span {
  readonly start: number
  readonly end: number
}

/** A second sound under a film. */
export interface AddedSound extends Span {
  readonly sound: Blob
  /** In microseconds: where the sound begins in the finished film. */
  readonly offset: number
  /** From 0 to 1. */
  readonly volume: number
}

export interface FilmEdit extends Span {
  /** The volume of the film's own sound, from 0 to 1. */
  readonly volume: number
  readonly added?: AddedSound | undefined
  /** `look` and `layers` are only for a film that `canChangePictures`. */
  readonly look?: PhotoEdit | undefined
  /** What lies over the pictures, in their form. The bitmap is used up. */
  readonly layers?: ImageBitmap | undefined
}

export interface FilmFacts {
  /** The duration of the pictures: the sound may go on a little longer. */
  readonly duration: number
  /** Upright, however the camera was held. */
  readonly width: number
  readonly height: number
  /** False without codecs: then the pictures can only be copied as they are. */
  readonly canChangePictures: boolean
  /** The moments at which such a film can be cut. */
  readonly keyTimes: readonly number[]
}

export interface FinishedFilm {
  readonly content: Blob
  readonly width: number
  readonly height: number
  readonly durationMs: number
  /** Of the content, in 64 lower-case hexadecimal digits. */
  readonly sha256: string
  /** Its first picture. */
  readonly cover: Blob
}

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

export type FilmJob =
  | { readonly inspect: Blob }
  | { readonly look: Blob; readonly times: readonly number[] }
  | { readonly soundDuration: Blob }
  | { readonly cut: Blob; readonly span: Span }
  | { readonly render: Blob; readonly edit: FilmEdit }

/** What the worker asks of the page, which alone can decode sound on every phone. */
export interface MixOrder {
  readonly own: SoundExcerpt | undefined
  readonly added: SoundExcerpt | undefined
}

/** What the worker makes of a film, without a cover where it cannot draw one. */
export type RenderedFilm = Omit<FinishedFilm, 'cover'> & { readonly cover: Blob | undefined }

/** What the worker knows of a film, with a sample of its sound: only the page can tell if the phone understands it. */
export type InspectedFilm = FilmFacts & { readonly sound: SoundExcerpt | undefined }

type Done = InspectedFilm | RenderedFilm | SoundExcerpt | number | boolean | undefined

export type FilmAnswer =
  | { readonly progress: number }
  | { readonly still: Blob }
  | { readonly mix: MixOrder }
  | { readonly done: Done }
  | { readonly problem: FilmProblemKind; readonly code?: string }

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
