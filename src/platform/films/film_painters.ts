import type { PhotoEdit, Size } from '../photos/photo_edit'
import type { Camera } from './film_pixels'
import { FilmProblem } from './film_problem'

/** How all pictures of a film are painted. */
export interface Painting {
  readonly size: Size
  readonly camera: Camera
  readonly look?: PhotoEdit | undefined
  readonly layers?: ImageBitmap | undefined
}

/**
 * Painting a picture takes longer than decoding and encoding it, so some painters share the work. Each paints one at a
 * time. They end with the worker that has them.
 */
export class FilmPainters {
  readonly count = Math.max(1, Math.min(4, navigator.hardwareConcurrency >> 1))
  readonly #painters: readonly Worker[]
  readonly #failure = Promise.withResolvers<never>()
  #turn = 0

  constructor(painting: Painting) {
    this.#painters = Array.from({ length: this.count }, () => {
      const painter = new Worker(new URL('./film_paint_worker.ts', import.meta.url), { type: 'module' })
      // An error without a message means that the worker's file could not be loaded.
      painter.onerror = ({ message }) =>
        this.#failure.reject(
          message ? new Error(`A film painter failed: ${message}`) : new FilmProblem('notLoaded'),
        )
      painter.postMessage(painting)
      return painter
    })
    this.#failure.promise.catch(() => {})
    painting.layers?.close()
  }

  /** The picture is used up. */
  paint(picture: VideoFrame): Promise<VideoFrame> {
    const painter = this.#painters[this.#turn++ % this.count]!
    const painted = new Promise<VideoFrame>(resolve => {
      painter.onmessage = ({ data }: MessageEvent<VideoFrame>) => resolve(data)
    })
    painter.postMessage(picture, [picture])
    return Promise.race([painted, this.#failure.promise])
  }
}
