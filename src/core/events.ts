import { reporter } from './errors/reporter'

/** For who need not know what happened. */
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
      // One before it may have ended it.
      if (!this.#listeners.has(listener)) continue
      try {
        listener.hear(event)
      } catch (error) {
        reporter.reportError(error, 'hearing an event')
      }
    }
  }
}
