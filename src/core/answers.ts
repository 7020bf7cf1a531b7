type Change<T> = (value: T) => T

/** An answer, and what happened here while it was on its way. */
interface Answer<A, T> {
  readonly answer: A
  /** Puts into a value of the answer what the service may not have known yet. */
  readonly withNews: Change<T>
}

/**
 * What the service is asked about something that also changes here. The newest knowledge wins, whatever comes late:
 * an overtaken answer counts no more, and a change made meanwhile is made again to the answer.
 */
export class Answers<T> {
  /** For each question under way, what has changed since. */
  readonly #questions = new Set<Change<T>[]>()

  constructor(private readonly isCurrent: () => boolean) {}

  get areComing() {
    return this.#questions.size > 0
  }

  /** Undefined when it was overtaken; nobody hears how that one ended. */
  async ask<A>(fetch: () => Promise<A>): Promise<Answer<A, T> | undefined> {
    const changes: Change<T>[] = []
    this.#questions.add(changes)
    const counts = () => this.#questions.has(changes) && this.isCurrent()
    try {
      const answer = await fetch()
      if (!counts()) return undefined
      return { answer, withNews: value => changes.reduce((changed, change) => change(changed), value) }
    } catch (error) {
      if (!counts()) return undefined
      throw error
    } finally {
      this.#questions.delete(changes)
    }
  }

  changed(change: Change<T>) {
    for (const changes of this.#questions) changes.push(change)
  }

  /** Whatever was asked until now counts no more. */
  overtake() {
    this.#questions.clear()
  }
}
