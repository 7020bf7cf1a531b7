import { sessionGenerationProvider } from '@/core/auth/session'
import { Events } from '@/core/events'
import { catchUpProvider } from '@/core/realtime/catch_up'
import { realtimeEvents } from '@/core/realtime/realtime_events'
import { Controller, controllerProvider, type Ref } from '@/platform/container/container'
import { type Lifecycle, lifecycleProvider } from '@/platform/lifecycle'
import { after } from '@/platform/timers'
import type { Relationship } from '../domain/relationship'

/** What a member can do to the relation with another one. */
export type RelationAction =
  'follow' | 'unfollow' | 'removeFollower' | 'approveRequest' | 'declineRequest' | 'block' | 'unblock'

/** The service has done what the member asked for. */
export interface RelationChange {
  readonly userId: string
  readonly action: RelationAction
  /** What is known of the relationship by that. */
  readonly outcome: Partial<Relationship>
}

/** Their payloads say nothing: whoever shows relations has to ask. */
const relationPushesProvider = realtimeEvents('relationPushes', {
  'follow:received': () => undefined,
  'follow:requested': () => undefined,
  'follow:approved': () => undefined,
  'relationship:changed': () => undefined,
})

/**
 * In milliseconds. What belongs together comes in a row without a gap like the first, and is waited for, but not
 * longer than the second: a crowd of new followers must not become a crowd of questions.
 */
const gap = 100
const patience = 1_000

/** Counts the times after which the service may know something new of the member's relations. */
export class RelationsRevision extends Controller<number> {
  readonly changes = new Events<RelationChange>()
  #cancel: (() => void) | undefined
  #lastTick = Number.NEGATIVE_INFINITY
  /** Of the reasons that the next tick is for. */
  #firstReason: number | undefined

  constructor(private readonly lifecycle: Lifecycle) {
    super(0)
  }

  /** Shows everywhere at once; the answer to the next question brings what follows from it, such as counts. */
  changed(change: RelationChange) {
    this.changes.tell(change)
    this.bump()
  }

  /** Many reasons are one tick. */
  bump() {
    const now = performance.now()
    this.#firstReason ??= now
    const latest = this.#firstReason + patience
    const soonest = this.#lastTick + patience
    this.#cancel?.()
    this.#cancel = after(Math.max(Math.min(now + gap, latest), soonest) - now, this.#tick)
  }

  readonly #tick = () => {
    this.#cancel?.()
    // Without a network there are no answers, only failures.
    if (!this.lifecycle.online) {
      this.#cancel = this.lifecycle.listen(this.#tick)
      return
    }
    this.#cancel = this.#firstReason = undefined
    this.#lastTick = performance.now()
    this.state++
  }

  override dispose() {
    this.#cancel?.()
  }
}

export const relationsRevisionProvider = controllerProvider('relationsRevision', ref => {
  ref.watch(sessionGenerationProvider)
  const revision = new RelationsRevision(ref.watch(lifecycleProvider))
  ref.onDispose(ref.watch(relationPushesProvider).listen(() => revision.bump()))
  ref.listen(catchUpProvider, () => revision.bump())
  return revision
})

interface Follower {
  /** The member did something here. */
  changed: (change: RelationChange) => unknown
  /** Something may have happened elsewhere. */
  refresh: () => unknown
}

/** Keeps what a provider shows of relations true, as long as its build lasts. */
export function followRelations(ref: Ref, { changed, refresh }: Follower) {
  ref.onDispose(ref.watch(relationsRevisionProvider.controller).changes.listen(changed))
  ref.listen(relationsRevisionProvider, refresh)
}
