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

  /** For an update that nobody waits for: a failure is reported, and not thrown. */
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
   * Shows a change at once, and makes it again to an answer on its way. It is also a reason to repeat a failed load.
   */
  update(change: Change<T>) {
    this.#answers.changed(change)
    this.#show(change)
  }

  #show(change: Change<T>) {
    if ('value' in this.state) {
      const value = change(this.state.value as T)
      // News of something else draw nothing anew.
      if (value !== this.state.value) this.state = { ...this.state, value }
    }
    if (this.state.error !== undefined) this.upkeep.mayHaveChanged()
  }

  /** Takes in news that tell the whole value, as good as an answer. `held` may be newer in part. */
  learn(change: (held: T | undefined) => T) {
    this.#answers.changed(change)
    this.#askedAt = performance.now()
    this.state = { value: change(this.state.value), busy: this.state.busy }
  }

  /** Sends what the member does about the value, and shows the change when it is done (`Answers.act`). */
  protected async act(name: string, send: (signal: AbortSignal) => Promise<unknown>, change: Change<T>) {
    const done = await this.#answers.act(name, send)
    if (!done) return
    this.#answers.changed(change, done.moment)
    this.#show(value => done.withNews(change(value)))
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

  /** Shows what the phone has kept, until the service has answered. */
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
