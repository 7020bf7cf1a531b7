import { Controller, type Loaded } from '@/platform/container/container'

type Change<T> = (value: T) => T

/**
 * A value of the service that also changes here: by what the member does, and by news that come meanwhile.
 * Only the newest load shows its answer, and one that fails takes nothing away.
 */
export abstract class LoadedValue<T> extends Controller<Loaded<T>> {
  /** An answer on its way may not know of them. */
  #changes: readonly Change<T>[] = []
  #newestLoad = {}

  /** Shows at once, and again on an answer that is on its way. Without a value yet, it waits for the first one. */
  update(change: Change<T>) {
    const hasValue = 'value' in this.state
    if (this.state.busy || !hasValue) this.#changes = [...this.#changes, change]
    if (hasValue) this.state = { ...this.state, value: change(this.state.value as T) }
  }

  /** A failure shows, and reaches the caller. */
  protected async load(fetch: () => Promise<T>): Promise<void> {
    const load = {}
    this.#newestLoad = load
    const isNewest = () => this.isCurrent && this.#newestLoad === load
    if ('value' in this.state) this.#changes = []
    this.state = { ...this.state, busy: true }
    try {
      const answer = await fetch()
      if (!isNewest()) return
      this.state = { value: this.#withChanges(answer), busy: false }
      this.#changes = []
    } catch (error) {
      if (isNewest()) this.state = { ...this.state, error, busy: false }
      throw error
    }
  }

  /** What the phone remembers, until the service has answered. */
  protected showKept(kept: T) {
    if (!('value' in this.state)) this.state = { ...this.state, value: this.#withChanges(kept) }
  }

  #withChanges(value: T): T {
    return this.#changes.reduce((changed, change) => change(changed), value)
  }
}
