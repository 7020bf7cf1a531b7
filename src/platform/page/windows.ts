import { Controller, controllerProvider } from '../container/container'
import { after, wait } from '../time/timers'
import { type Lifecycle, lifecycleProvider } from './lifecycle'

/** Elsewhere: the app runs in another window, and must not run here. */
export type WindowState = 'waiting' | 'active' | 'elsewhere'

const lockName = 'active window'
/** In milliseconds: the time that the window that was active needs to store what it was doing. */
const handover = 300
/** In milliseconds: the time that the other window may need to come back when it is only loaded again. */
const patience = 3_000
/** In milliseconds: a window that was just closed is still there for a moment, and who opens Tavo again waits for that. */
const closing = 500

/** Lets the app run in one window at a time: its queues, tokens and connections know of no other. */
export class ActiveWindow extends Controller<WindowState> {
  readonly #locks: LockManager | undefined
  readonly #lifecycle: Lifecycle
  readonly #stopListening: () => void
  #waiting = new AbortController()
  #release = () => {}

  constructor(locks: LockManager | undefined, lifecycle: Lifecycle) {
    super(locks ? 'waiting' : 'active')
    this.#locks = locks
    this.#lifecycle = lifecycle
    this.#stopListening = lifecycle.listen(() => {
      if (this.state !== 'elsewhere') return
      this.#waiting.abort()
      if (lifecycle.state === 'resumed') void this.#hold({ ifAvailable: true })
    })
    const opening = this.#waiting
    after(closing, async () => {
      // A busy phone hears so late that the app is its own that this timer comes first. No answer comes before that word.
      await locks?.query().catch(() => {})
      opening.abort()
    })
    void this.#hold({ signal: opening.signal })
  }

  /** Goes on here instead of in the other window. */
  readonly takeOver = () => {
    if (this.state !== 'elsewhere') return
    this.#waiting.abort()
    this.state = 'waiting'
    void this.#hold({ steal: true }, handover)
  }

  /** Holds the lock until this window closes or another one takes over. */
  async #hold(options: LockOptions, pause = 0) {
    let isLost = false
    try {
      await this.#locks?.request(lockName, options, async lock => {
        // Two events at once ask twice, and the second answer then tells of this very window.
        isLost = !lock && this.state === 'elsewhere'
        if (!lock || !this.isCurrent) return
        if (pause) await wait(pause)
        if (!isLost) this.state = 'active'
        await new Promise<void>(release => {
          this.#release = release
        })
      })
    } catch (error) {
      isLost = (error as Error).name === 'AbortError'
      // A browser that refuses storage refuses locks as well, and then windows share nothing.
      if (!isLost) this.state = 'active'
    }
    if (isLost && this.isCurrent) await this.#waitForOther()
  }

  /** Goes on by itself when the other window is gone, but only in front: a forgotten one must not come first. */
  async #waitForOther() {
    this.state = 'elsewhere'
    this.#waiting.abort()
    if (this.#lifecycle.state !== 'resumed') return
    this.#waiting = new AbortController()
    const { signal } = this.#waiting
    await this.#locks?.request(lockName, { signal }, () => {}).catch(() => {})
    if (!signal.aborted) await wait(patience)
    if (!signal.aborted) void this.#hold({ ifAvailable: true })
  }

  override dispose() {
    this.#stopListening()
    this.#waiting.abort()
    this.#release()
  }
}

export const activeWindowProvider = controllerProvider(
  'activeWindow',
  ref => new ActiveWindow(globalThis.navigator?.locks, ref.watch(lifecycleProvider)),
  { keepAlive: true },
)
