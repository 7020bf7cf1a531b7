import type { SoundExcerpt } from './excerpt'
import type { FilmEdit, FilmFacts, FinishedFilm, Span } from './film_edit'
import type { FilmProblemKind } from './film_problem'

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

/** What has failed, when no more is known. */
export const problemOf = (job: FilmJob): FilmProblemKind => ('render' in job ? 'notConverted' : 'unreadable')
