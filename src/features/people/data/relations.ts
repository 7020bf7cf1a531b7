import { sessionEvents } from '@/core/auth/session_events'
import { Events } from '@/core/events'
import { realtimeEvents } from '@/core/realtime/realtime_events'
import { provider, type Ref } from '@/platform/container/container'
import type { Relationship } from '../domain/relationship'

/** What a member can do to the relation with another one. */
export type RelationAction =
  'follow' | 'unfollow' | 'removeFollower' | 'approveRequest' | 'declineRequest' | 'block' | 'unblock'

/** A change of a relation that the member asked for, and the service has made. */
export interface RelationChange {
  readonly userId: string
  readonly action: RelationAction
  /** What the change says about the relationship. */
  readonly outcome: Partial<Relationship>
}

/**
 * These events have no content: whoever shows relations has to ask the service. True when the member may see more or
 * less of somebody than before.
 */
const relationPushesProvider = realtimeEvents('relationPushes', {
  'follow:received': () => false,
  'follow:requested': () => false,
  'follow:approved': () => true,
  'relationship:changed': () => true,
})

/** What the member changed here. */
export const relationChangesProvider = sessionEvents<RelationChange>('relationChanges')

/** The service may know something new of relations, or of what depends on them, such as counts. For `keepTrue`. */
export const relationNewsProvider = provider('relationNews', ref => {
  const news = new Events<void>()
  ref.onDispose(ref.watch(relationPushesProvider).listen(() => news.tell()))
  ref.onDispose(ref.watch(relationChangesProvider).listen(() => news.tell()))
  return news
})

/** The member may see more or less of what others share, such as posts. A new follower changes nothing there. */
export const accessNewsProvider = provider('accessNews', ref => {
  const news = new Events<void>()
  ref.onDispose(ref.watch(relationPushesProvider).listen(changesAccess => changesAccess && news.tell()))
  ref.onDispose(ref.watch(relationChangesProvider).listen(() => news.tell()))
  return news
})

/** Tells at once what the member has changed here, for as long as this build lasts. */
export function onRelationChange(ref: Ref, changed: (change: RelationChange) => unknown) {
  ref.onDispose(ref.watch(relationChangesProvider).listen(changed))
}
