import { after } from '@/platform/time/timers'

/** In milliseconds: enough to find the way to block somebody, or out of their stream. */
const respite = 10_000

/**
 * What others open over a member's app: calls, invitations, warnings, news. Whoever could do that without pause would
 * keep them out of it. So one of a kind stands there, with the newest news, and what the member has closed or refused
 * leaves them alone for a while. What still counts then comes then.
 */
export class Interruptions {
  /** Until when nothing of a kind may come, by `performance.now()`. */
  readonly #rests = new Map<string, number>()
  /** When the latest of a kind came that could go by itself. */
  readonly #passing = new Map<string, number>()
  /** What ends the wait of the latest one of a kind. */
  readonly #waiting = new Map<string, () => void>()
  readonly #open = new Set<string>()
  #isOver = false

  /** Whether one of this kind may come now. If not, `again` is called when it may: only that of the latest one. */
  mayCome(kind: string, again?: () => unknown): boolean {
    this.#waiting.get(kind)?.()
    this.#waiting.delete(kind)
    const left = (this.#rests.get(kind) ?? 0) - performance.now()
    if (left <= 0 || this.#isOver) return !this.#isOver
    if (again) this.#waiting.set(kind, after(left, again))
    return false
  }

  /** The member has closed or refused one of this kind. */
  leaveAlone(kind: string) {
    this.#rests.set(kind, performance.now() + respite)
  }

  /**
   * One of this kind comes that may go before the member can refuse it. Once that is a mistake, and the next one may
   * come at once. Whoever goes on like this counts as refused.
   */
  passes(kind: string) {
    const now = performance.now()
    if (now - (this.#passing.get(kind) ?? Number.NEGATIVE_INFINITY) < respite) this.leaveAlone(kind)
    this.#passing.set(kind, now)
  }

  /** The member has said yes: the next one of this kind may come at once. */
  welcome(kind: string) {
    this.#rests.delete(kind)
  }

  /**
   * Opens one after the other. To be called whenever there is something new. `open` shows what is next, if anything,
   * and tells when that has closed, and whether the member had seen it.
   */
  async inTurn(kind: string, open: () => Promise<boolean> | undefined): Promise<void> {
    const next = () => this.inTurn(kind, open)
    if (this.#open.has(kind) || !this.mayCome(kind, next)) return
    const closed = open()
    if (!closed) return
    this.#open.add(kind)
    if (await closed) this.leaveAlone(kind)
    this.#open.delete(kind)
    await next()
  }

  dispose() {
    this.#isOver = true
    for (const stop of this.#waiting.values()) stop()
  }
}
