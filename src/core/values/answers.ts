type Change<T> = (value: T) => T

/** A change, and the moment to which it belongs. */
interface News<T> {
  readonly moment: number
  readonly change: Change<T>
}

/** An answer, and what happened here while it was on its way. */
interface Answer<A, T> {
  readonly answer: A
  /** Puts into a value of the answer what the service may not have known yet. */
  readonly withNews: Change<T>
}

interface Deed<T> {
  /** When it was sent. */
  readonly moment: number
  readonly changes: News<T>[]
  readonly atOnce: Change<T> | undefined
  readonly giveUp: AbortController
  /** Something was asked meanwhile: nobody knows which of the two the service has heard first. */
  isUnsure: boolean
}

/**
 * What is asked and done at the service about something that also changes here. The newest knowledge wins, whatever
 * comes late: an overtaken answer counts no more, and a change made meanwhile is made again to the answer. So a change
 * may run more than once.
 */
export class Answers<T> {
  /** For each question under way, what has changed since. */
  readonly #questions = new Set<News<T>[]>()
  readonly #deeds = new Map<string, Deed<T>>()
  /** Counts all that happens. */
  #moments = 0

  /** `doubt`: called when what is known may not be so, and is to be asked for again. */
  constructor(
    private readonly isCurrent: () => boolean,
    private readonly doubt = () => {},
  ) {}

  get areComing() {
    return this.#questions.size > 0
  }

  /** Undefined when something newer has overtaken the question: nobody hears how that ended, not even of a failure. */
  async ask<A>(fetch: () => Promise<A>): Promise<Answer<A, T> | undefined> {
    const changes: News<T>[] = []
    for (const deed of this.#deeds.values()) {
      deed.isUnsure = true
      if (deed.atOnce) changes.push({ moment: deed.moment, change: deed.atOnce })
    }
    this.#questions.add(changes)
    const counts = () => this.#questions.has(changes) && this.isCurrent()
    try {
      const answer = await fetch()
      return counts() ? { answer, withNews: inOrder(changes) } : undefined
    } catch (error) {
      if (!counts()) return undefined
      throw error
    } finally {
      this.#questions.delete(changes)
    }
  }

  /**
   * What the member does. It belongs to the moment in which it was sent: what has changed since is newer than its
   * answer. `atOnce`: what is shown until then, and in answers that may not know of it.
   *
   * Undefined when the same is under way already, as after a second tap, and when it was `heard` of before its answer.
   */
  async act<A>(
    name: string,
    send: (signal: AbortSignal) => Promise<A>,
    atOnce?: Change<T>,
  ): Promise<(Answer<A, T> & { readonly moment: number }) | undefined> {
    if (this.#deeds.has(name)) return undefined
    if (atOnce) this.changed(atOnce)
    const moment = ++this.#moments
    const deed: Deed<T> = { moment, changes: [], atOnce, giveUp: new AbortController(), isUnsure: false }
    this.#deeds.set(name, deed)
    const counts = () => this.#deeds.get(name) === deed
    try {
      const answer = await send(deed.giveUp.signal)
      return counts() ? { answer, withNews: inOrder(deed.changes), moment } : undefined
    } catch (error) {
      if (!counts()) return undefined
      // The service may have done it all the same, or refused it because things stand otherwise than here.
      deed.isUnsure = true
      throw error
    } finally {
      if (counts()) this.#deeds.delete(name)
      if (deed.isUnsure) this.doubt()
    }
  }

  isDoing(name: string) {
    return this.#deeds.has(name)
  }

  /**
   * Ends an act: something newer has told how it ended, or nobody wants it any more. It is not sent again, for a repeat
   * that comes later would be a wish that nobody has.
   */
  heard(name: string) {
    const deed = this.#deeds.get(name)
    this.#deeds.delete(name)
    deed?.giveUp.abort()
  }

  /** `moment`: that of the act to which the change belongs. What was done since is newer, though its answer comes later. */
  changed(change: Change<T>, moment = ++this.#moments) {
    const news = { moment, change }
    for (const changes of this.#questions) changes.push(news)
    for (const deed of this.#deeds.values()) if (moment > deed.moment) deed.changes.push(news)
  }

  /** Whatever was asked until now counts no more. */
  overtake() {
    this.#questions.clear()
  }
}

const inOrder =
  <T>(changes: readonly News<T>[]): Change<T> =>
  value =>
    changes.toSorted((a, b) => a.moment - b.moment).reduce((changed, { change }) => change(changed), value)
