import type { Provider, Ref } from '@/platform/container/container'
import { lifecycleProvider } from '@/platform/page/lifecycle'
import { after } from '@/platform/time/timers'
import { Backoff } from '../backoff'
import type { Happening } from '../events'
import { isFinal } from '../network/api_exception'
import { catchUpProvider } from '../realtime/catch_up'

/**
 * In milliseconds. Events that belong together come in a row, without a gap as long as `gap`. A check waits for the
 * last of them, but not longer than `patience`. That is also the least time between two requests: a crowd of events
 * must not become a crowd of questions.
 */
const gap = 100
const patience = 1_000

/** In milliseconds, after failures in a row: questions don't help an ill service, but nobody must wait for ever. */
const pauses = [2_000, 5_000, 10_000, 20_000, 40_000, 60_000]

/** The next request that makes something true again. It tells of its failures itself. */
export type Check = () => Promise<unknown>

type WhenReady = (run: () => void) => () => void

/**
 * Keeps a list or a value of the service true, for a price that depends neither on its size nor on how much happens:
 * many reasons are one request, at most one a second, and none while nobody looks or there is no network. What could not
 * be read is asked for again, more and more seldom, and sooner when there is news of it.
 */
export class Upkeep {
  #doubtedAt = -1
  #lastCheck = Number.NEGATIVE_INFINITY
  #firstReason: number | undefined
  #isChecking = false
  readonly #pauses = new Backoff(pauses)
  /** After a failure nothing is asked until then, unless there is news. Infinite after a final refusal. */
  #restsUntil = Number.NEGATIVE_INFINITY
  #cancel = () => {}
  #whenReady: WhenReady = run => {
    run()
    return () => {}
  }

  /** `nextCheck`: the most urgent request for something that is needed now and was last asked for until that moment. */
  constructor(private readonly nextCheck: (doubtedAt: number) => Check | undefined) {}

  /** Whatever was asked for until that moment may have changed. */
  mayHaveChanged(until = performance.now()) {
    this.#doubtedAt = Math.max(this.#doubtedAt, until)
    this.#restsUntil = Number.NEGATIVE_INFINITY
    this.lookAgain()
  }

  /** Called when something else is needed now than before. */
  lookAgain() {
    if (this.#isChecking) return
    if (!this.nextCheck(this.#doubtedAt)) {
      this.#pauses.succeeded()
      return
    }
    this.#cancel()
    if (this.#restsUntil === Number.POSITIVE_INFINITY) return
    const now = performance.now()
    const due = this.#restsUntil > now ? this.#restsUntil : this.#nextDue(now)
    this.#cancel = after(due - now, () => {
      this.#cancel = this.#whenReady(this.#check)
    })
  }

  #nextDue(now: number) {
    this.#firstReason ??= now
    return Math.max(Math.min(now + gap, this.#firstReason + patience), this.#lastCheck + patience)
  }

  /** A request that was no check has failed: the next check waits as after a failure of its own. */
  failed(error: unknown) {
    if (this.#isChecking) return
    this.#rest(error)
    this.lookAgain()
  }

  /** Waits with each check until `whenReady` runs it. */
  waitFor(whenReady: WhenReady) {
    this.#whenReady = whenReady
  }

  stop() {
    this.#isChecking = true
    this.#cancel()
  }

  readonly #check = async () => {
    this.#firstReason = undefined
    const check = this.nextCheck(this.#doubtedAt)
    if (!check) return
    this.#lastCheck = performance.now()
    this.#isChecking = true
    const reason = this.#doubtedAt
    await check().catch(error => {
      if (this.#doubtedAt === reason) this.#rest(error)
    })
    this.#isChecking = false
    this.lookAgain()
  }

  #rest(error: unknown) {
    this.#restsUntil = isFinal(error) ? Number.POSITIVE_INFINITY : performance.now() + this.#pauses.next()
  }
}

/** Something that upkeep can keep true. */
export interface Upkept {
  readonly upkeep: Upkeep
  /** There is a connection again: what failed without one may be tried again. */
  lineIsBack?(): void
}

/**
 * Keeps a list or a value true until its provider is built anew: after a lost line and a return to the app, and
 * whenever one of the events is told.
 */
export function keepTrue(ref: Ref, thing: Upkept, ...events: Provider<Happening>[]) {
  const { upkeep } = thing
  const lifecycle = ref.watch(lifecycleProvider)
  upkeep.waitFor(run => {
    let cancel = () => {}
    const look = () => {
      cancel()
      const canAsk = lifecycle.online && lifecycle.state === 'resumed'
      cancel = canAsk ? ref.whenSeen(run) : lifecycle.listen(look)
    }
    look()
    return () => cancel()
  })
  ref.listen(catchUpProvider, () => {
    thing.lineIsBack?.()
    upkeep.mayHaveChanged(ref.read(catchUpProvider.controller).missedBefore)
  })
  for (const each of events) ref.onDispose(ref.watch(each).listen(() => upkeep.mayHaveChanged()))
}
