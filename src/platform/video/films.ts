import { provider } from '../container/container'

export interface ConvertedFilm {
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
  readonly maxMs: number
  readonly signal: AbortSignal
  readonly onProgress: (fraction: number) => void
}

/** Turns films as phones take them into small ones that play anywhere. What it cannot do fails with a `FilmProblem`. */
export interface Films {
  convert(film: Blob, options: FilmOptions): Promise<ConvertedFilm>
}

export type FilmProblemKind = 'unreadable' | 'tooLong' | 'notConverted' | 'noCover'

export class FilmProblem extends Error {
  override readonly name = 'FilmProblem'

  constructor(
    readonly kind: FilmProblemKind,
    readonly code?: string,
  ) {
    super(code === undefined ? kind : `${kind}: ${code}`)
  }
}

export interface FilmJob {
  readonly film: Blob
  readonly maxMs: number
}

export type FilmAnswer =
  | { readonly progress: number }
  | { readonly done: ConvertedFilm }
  | { readonly problem: FilmProblemKind; readonly code?: string }

/** Each film has a worker of its own: with it goes all that was begun. */
export const filmsProvider = provider<Films>('films', () => ({
  async convert(film, { maxMs, signal, onProgress }) {
    signal.throwIfAborted()
    const worker = new Worker(new URL('./film_converter.ts', import.meta.url), { type: 'module' })
    try {
      return await new Promise<ConvertedFilm>((resolve, reject) => {
        signal.addEventListener('abort', () => reject(signal.reason))
        worker.onerror = ({ message }) => reject(new Error(`The film converter failed: ${message}`))
        worker.onmessage = ({ data }: MessageEvent<FilmAnswer>) => {
          if ('progress' in data) onProgress(data.progress)
          else if ('done' in data) resolve(data.done)
          else reject(new FilmProblem(data.problem, data.code))
        }
        const job: FilmJob = { film, maxMs }
        worker.postMessage(job)
      })
    } finally {
      worker.terminate()
    }
  },
}))
