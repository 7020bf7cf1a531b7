import { after } from '../time/timers'
import type { FilmAnswer, FilmJob, MixOrder } from './film_jobs'
import { problemOf } from './film_jobs'
import { FilmProblem } from './film_problem'
import type { MixedSound } from './mix'

interface Listeners {
  readonly onStill?: (picture: Blob) => void
  readonly onProgress?: (fraction: number) => void
  readonly mix?: (order: MixOrder) => Promise<MixedSound>
}

/** In seconds. Whatever works on a film tells of it more often. */
const patience = 30
/** The code of a problem. */
const stuck = 'STUCK'

/**
 * Each job has a worker of its own: with it goes all that was begun, and all of its memory. From the first job on the
 * next worker is ready before it is needed.
 */
export class FilmWorkers {
  #next: Worker | undefined
  #isClosed = false

  /** Hardly ever, a worker gets stuck for good: then another one begins anew, once. */
  async run<T>(job: FilmJob, signal: AbortSignal, listeners: Listeners = {}): Promise<T> {
    try {
      return await this.#run(job, signal, listeners)
    } catch (error) {
      if (!(error instanceof FilmProblem && error.code === stuck)) throw error
      return this.#run(job, signal, listeners)
    }
  }

  async #run<T>(job: FilmJob, signal: AbortSignal, listeners: Listeners): Promise<T> {
    signal.throwIfAborted()
    const worker = this.#next ?? start()
    this.#next = undefined
    const ended = new AbortController()
    let silence = 0
    let stopWatching = () => {}
    try {
      return await new Promise<T>((resolve, reject) => {
        signal.addEventListener('abort', () => reject(signal.reason), { signal: ended.signal })
        // By single seconds: while the phone stops the app, they stand still, and so does the worker.
        const watch = () => {
          stopWatching = after(1000, () => {
            if (++silence === patience) reject(new FilmProblem(problemOf(job), stuck))
            else watch()
          })
        }
        watch()
        // An error without a message means that the worker's file could not be loaded.
        worker.onerror = ({ message }) =>
          reject(message ? new Error(`The film worker failed: ${message}`) : new FilmProblem('notLoaded'))
        worker.onmessage = async ({ data }: MessageEvent<FilmAnswer>) => {
          silence = 0
          if ('progress' in data) listeners.onProgress?.(data.progress)
          else if ('still' in data) listeners.onStill?.(data.still)
          else if ('done' in data) resolve(data.done as T)
          else if ('problem' in data) reject(new FilmProblem(data.problem, data.code))
          else
            try {
              const mixed = await listeners.mix!(data.mix)
              worker.postMessage(mixed, { transfer: mixed.channels.map(({ buffer }) => buffer) })
            } catch (error) {
              reject(error)
            }
        }
        worker.postMessage(job)
      })
    } finally {
      ended.abort()
      stopWatching()
      worker.terminate()
      this.#prepare()
    }
  }

  /** Keeps no worker ready any more. What somebody still asks for gets one of its own. */
  close() {
    this.#isClosed = true
    this.#next?.terminate()
    this.#next = undefined
  }

  #prepare() {
    if (this.#isClosed || this.#next) return
    const worker = start()
    // Without a network the worker's file may be missing: then the next job tries anew.
    worker.onerror = () => {
      if (this.#next === worker) this.#next = undefined
    }
    this.#next = worker
  }
}

const start = () => new Worker(new URL('./film_worker.ts', import.meta.url), { type: 'module' })
