import { provider } from '../container/container'

/** Frozen: the browser has stopped the page or is about to leave it. What is not stored by then may be lost. */
export type LifecycleState = 'resumed' | 'hidden' | 'frozen'

export interface Lifecycle {
  readonly state: LifecycleState
  /** False means certainly offline; true only means that there is some network. */
  readonly online: boolean
  /** Hears of every change of either; returns what ends that. */
  listen(heard: () => void): () => void
}

/** A lifecycle that is told its changes: by the browser, or by a test. */
export class DrivenLifecycle implements Lifecycle {
  state: LifecycleState
  online: boolean
  readonly #listeners = new Set<() => void>()

  constructor(state: LifecycleState = 'resumed', online = true) {
    this.state = state
    this.online = online
  }

  listen(heard: () => void) {
    const listener = () => heard()
    this.#listeners.add(listener)
    return () => void this.#listeners.delete(listener)
  }

  change(next: { state?: LifecycleState; online?: boolean }) {
    const { state = this.state, online = this.online } = next
    if (state === this.state && online === this.online) return
    this.state = state
    this.online = online
    for (const listener of [...this.#listeners]) listener()
  }
}

export const lifecycleProvider = provider<Lifecycle>(
  'lifecycle',
  ref => {
    const visible = (): LifecycleState => {
      if (typeof document !== 'undefined')
        return document.visibilityState === 'visible' ? 'resumed' : 'hidden'
      return 'ServiceWorkerGlobalScope' in globalThis ? 'hidden' : 'resumed'
    }
    const connected = () => typeof navigator === 'undefined' || navigator.onLine !== false
    const lifecycle = new DrivenLifecycle(visible(), connected())

    const heard = new AbortController()
    ref.onDispose(() => heard.abort())
    const follow = (target: EventTarget, events: string[], change: () => void) => {
      for (const event of events) target.addEventListener(event, change, { signal: heard.signal })
    }
    if (typeof document !== 'undefined') {
      follow(document, ['resume'], () => lifecycle.change({ state: visible() }))
      follow(document, ['visibilitychange'], () => {
        // A page that is being left also becomes hidden, after it was told of its end.
        if (lifecycle.state !== 'frozen') lifecycle.change({ state: visible() })
      })
      follow(document, ['freeze'], () => lifecycle.change({ state: 'frozen' }))
    }
    if (typeof addEventListener !== 'undefined') {
      follow(globalThis, ['pageshow'], () => lifecycle.change({ state: visible() }))
      follow(globalThis, ['pagehide'], () => lifecycle.change({ state: 'frozen' }))
      follow(globalThis, ['online', 'offline'], () => lifecycle.change({ online: connected() }))
    }
    return lifecycle
  },
  { keepAlive: true },
)
