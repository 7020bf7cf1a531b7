import { sessionLeaseProvider } from '@/core/auth/session'
import { reporter } from '@/core/errors/reporter'
import { UserFacingError } from '@/core/errors/user_facing_error'
import { appForegroundProvider } from '@/core/lifecycle/app_foreground'
import { shared } from '@/core/runs'
import { provider } from '@/platform/container/container'
import { after } from '@/platform/time/timers'
import { postsRepositoryProvider } from '../data/posts_repository'
import type { PostSignal } from '../domain/post_signal'
import { signalLimitsProvider } from '../domain/signal_limits'

interface SignalLimits {
  readonly signalsBatchMax: number
  readonly signalsFlushEveryMs: number
  readonly dwellMinMs: number
  readonly dwellMaxMs: number
}

interface SignalNeeds {
  /** Without limits, nothing is collected. */
  readonly limits: () => SignalLimits | undefined
  readonly isInFront: () => boolean
  readonly send: (signals: readonly PostSignal[]) => Promise<void>
}

/** Collects what was seen, and sends it in batches. What does not arrive is lost: it is worth no second try. */
export class PostSignals {
  #queue: PostSignal[] = []
  readonly #seen = new Set<string>()
  #cancel: (() => void) | undefined
  readonly #send = shared(() => this.#sendAll())

  constructor(private readonly needs: SignalNeeds) {}

  /** A service that takes none at once wants none at all. */
  get #limits() {
    const limits = this.needs.limits()
    return limits && limits.signalsBatchMax > 0 ? limits : undefined
  }

  /** A post counts as seen once in a session. */
  seen(postId: string) {
    if (this.#seen.has(postId)) return
    this.#seen.add(postId)
    this.#add({ postId, type: 'impression' })
  }

  lookedAt(postId: string, milliseconds: number) {
    const limits = this.#limits
    if (limits && milliseconds >= limits.dwellMinMs)
      this.#add({ postId, type: 'dwell', valueMs: Math.min(milliseconds, limits.dwellMaxMs) })
  }

  videoCompleted(postId: string) {
    this.#add({ postId, type: 'videoComplete' })
  }

  /** Sends a moment later, so that all that is noted right now goes along. */
  sendNow() {
    queueMicrotask(() => void this.#send())
  }

  dispose() {
    this.#cancel?.()
    this.#queue = []
  }

  #add(signal: PostSignal) {
    const limits = this.#limits
    if (!limits) return
    this.#queue.push(signal)
    // How long the last post was looked at is noted when the app leaves the screen: no timer may run after that.
    if (this.needs.isInFront()) this.#cancel ??= after(limits.signalsFlushEveryMs, () => void this.#send())
    else this.sendNow()
  }

  async #sendAll() {
    this.#cancel?.()
    this.#cancel = undefined
    for (let limits = this.#limits; limits && this.#queue.length > 0; limits = this.#limits) {
      try {
        await this.needs.send(this.#queue.splice(0, limits.signalsBatchMax))
      } catch (error) {
        if (!(error instanceof UserFacingError)) throw error
        reporter.recordMessage(`post signals dropped: ${error.name}`)
      }
    }
  }
}

export const postSignalsProvider = provider(
  'postSignals',
  ref => {
    ref.watch(sessionLeaseProvider)
    const repository = ref.watch(postsRepositoryProvider)
    const signals = new PostSignals({
      limits: () => ref.read(signalLimitsProvider.ifReadable),
      isInFront: () => ref.read(appForegroundProvider),
      send: signals => repository.sendSignals(signals, !ref.read(appForegroundProvider)),
    })
    ref.listen(appForegroundProvider, isInFront => isInFront || signals.sendNow())
    ref.onDispose(() => signals.dispose())
    return signals
  },
  { keepAlive: true },
)
