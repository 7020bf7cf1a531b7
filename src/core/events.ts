import { reporter } from './errors/reporter'

/** An event whose listeners only need to know that it happened. */
export interface Happening {
  listen(hear: () => void): () => void
}

/** Tells whoever listens at the moment; who comes later has missed it. */
export class Events<E> {
  readonly #listeners = new Set<{ hear: (event: E) => void }>()

  /** Hears every event until the returned function is called. */
  listen(hear: (event: E) => void): () => void {
    const listener = { hear }
    this.#listeners.add(listener)
    return () => void this.#listeners.delete(listener)
  }

  tell(event: E) {
    for (const listener of [...this.#listeners]) {
      // A listener that was called before may have ended this one.
      if (!this.#listeners.has(listener)) continue
      try {
        listener.hear(event)
      } catch (error) {
        reporter.reportError(error, 'hearing an event')
      }
    }
  }
}
