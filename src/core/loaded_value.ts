import { Controller, type Loaded } from '@/platform/container/container'
import { Answers } from './answers'
import { RefreshQueue } from './refresh_queue'
import { Upkeep } from './upkeep'

type Change<T> = (value: T) => T

/**
 * A value of the service that also changes here: by what the member does, and by news that come meanwhile. A load
 * that fails takes nothing away. Give it to `keepTrue`, and it follows what happens elsewhere.
 */
export class LoadedValue<T> extends Controller<Loaded<T>> {
  readonly upkeep = new Upkeep(doubtedAt =>
    this.#askedAt <= doubtedAt ? () => this.#refreshAndReport() : undefined,
  )
  readonly #fetch: () => Promise<T>
  readonly #answers = new Answers<T>(
    () => this.isCurrent,
    () => this.upkeep.mayHaveChanged(),
  )
  readonly #queue = new RefreshQueue(() => this.load())
  /** When the service was last asked, by `performance.now()`. */
  #askedAt = 0

  constructor(fetch: () => Promise<T>, { busy } = { busy: true }) {
    super({ busy })
    this.#fetch = fetch
  }

  /** Asks the service: again, if it was asked already. A failure shows, and reaches the caller. */
  refresh(): Promise<void> {
    return this.#queue.request()
  }

  /** For whom nobody waits: a failure is noted. */
  async refreshQuietly() {
    await this.#refreshAndReport().catch(() => {})
  }

  readSince(moment: number) {
    if (this.#askedAt > moment) return
    // An old failure is no news to whoever opens this now: they see it load.
    if (!('value' in this.state)) this.state = { busy: true }
    this.load().catch(error => this.reportFailure(error))
  }

  /**
   * Shows at once, and again on an answer that is on its way. News of what could not be read are a reason to read it.
   */
  update(change: Change<T>) {
    this.#answers.changed(change)
    if ('value' in this.state) this.state = { ...this.state, value: change(this.state.value as T) }
    if (this.state.error !== undefined) this.upkeep.mayHaveChanged()
  }

  /** News that tell the whole value are as good as an answer. What is held may be newer. */
  learn(change: (held: T | undefined) => T) {
    this.#answers.changed(change)
    this.#askedAt = performance.now()
    this.state = { value: change(this.state.value), busy: this.state.busy }
  }

  /** What the member does about it, and what has changed when it is done (`Answers.act`). */
  protected async act(name: string, send: (signal: AbortSignal) => Promise<unknown>, change: Change<T>) {
    const done = await this.#answers.act(name, send)
    if (done) this.update(value => done.withNews(change(value)))
  }

  /** An event has told how the act of that name ended, before its answer did. */
  protected heard(name: string) {
    this.#answers.heard(name)
  }

  /** Of several loads only the newest one counts. */
  protected async load(): Promise<void> {
    this.#answers.overtake()
    this.#askedAt = performance.now()
    this.state = { ...this.state, busy: true }
    try {
      const news = await this.#answers.ask(this.#fetch)
      if (!news) return
      this.state = { value: news.withNews(news.answer), busy: false }
      this.upkeep.lookAgain()
    } catch (error) {
      this.#askedAt = Number.NEGATIVE_INFINITY
      this.state = { ...this.state, error, busy: false }
      this.upkeep.failed(error)
      throw error
    }
  }

  /** What the phone remembers, until the service has answered. */
  async showKept(read: () => Promise<T | undefined>) {
    try {
      const kept = await read()
      if (kept !== undefined && !('value' in this.state)) this.state = { ...this.state, value: kept }
    } catch (error) {
      this.reportFailure(error)
    }
  }

  override dispose() {
    this.upkeep.stop()
  }

  async #refreshAndReport() {
    try {
      await this.refresh()
    } catch (error) {
      this.reportFailure(error)
      throw error
    }
  }
}
