import type { Provider, Ref } from '@/platform/container/container'
import { lifecycleProvider } from '@/platform/lifecycle'
import { after } from '@/platform/timers'
import type { Happening } from './events'
import { catchUpProvider } from './realtime/catch_up'

/**
 * In milliseconds. What belongs together comes in a row without a gap like the first, and is waited for, but not
 * longer than the second. That is also the least time between two requests: a crowd of events must not become a crowd
 * of questions.
 */
const gap = 100
const patience = 1_000

/** The next request that makes something true again. A failure is its own business to tell of, and ends the round. */
export type Check = () => Promise<unknown>

type WhenReady = (run: () => void) => () => void

/**
 * Keeps a list or a value of the service true, for a price that depends neither on its size nor on how much happens:
 * many reasons are one request, at most one a second, and none while nobody looks or there is no network.
 */
export class Upkeep {
  #doubtedAt = -1
  #lastCheck = Number.NEGATIVE_INFINITY
  #firstReason: number | undefined
  #isChecking = false
  #cancel = () => {}
  #whenReady: WhenReady = run => {
    run()
    return () => {}
  }

  /** `nextCheck` knows what was asked until that moment and is needed now, the most urgent first. */
  constructor(private readonly nextCheck: (doubtedAt: number) => Check | undefined) {}

  /** What was asked until that moment may have changed. */
  mayHaveChanged(until = performance.now()) {
    this.#doubtedAt = Math.max(this.#doubtedAt, until)
    this.lookAgain()
  }

  /** Something else is needed now than before. */
  lookAgain() {
    if (this.#isChecking || !this.nextCheck(this.#doubtedAt)) return
    const now = performance.now()
    this.#firstReason ??= now
    const latest = this.#firstReason + patience
    const soonest = this.#lastCheck + patience
    this.#cancel()
    this.#cancel = after(Math.max(Math.min(now + gap, latest), soonest) - now, () => {
      this.#cancel = this.#whenReady(this.#check)
    })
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
    const hasSucceeded = await check().then(
      () => true,
      () => false,
    )
    this.#isChecking = false
    // After a failure another reason must come, or have come meanwhile: an ill service is not helped by questions.
    if (hasSucceeded || this.#doubtedAt > reason) this.lookAgain()
  }
}

/** Something that upkeep can keep true. */
export interface Upkept {
  readonly upkeep: Upkeep
  /** What failed without a connection may be tried again. */
  lineIsBack?(): void
}

/**
 * Keeps it true as long as this build lasts: after a lost line and a return to the app, and whenever one of the events
 * is told.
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
