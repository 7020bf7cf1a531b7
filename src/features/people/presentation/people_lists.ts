import { sessionUserIdProvider } from '@/core/auth/session'
import type { Page } from '@/core/network/page'
import { debouncedSearch } from '@/core/network/search_as_you_type'
import { accountList } from '@/core/paging/account_list'
import { controllerFamily, controllerProvider, type Ref } from '@/platform/container/container'
import { type ConnectionsKind, peopleRepositoryProvider } from '../data/people_repository'
import {
  onRelationChange,
  type RelationAction,
  type RelationChange,
  relationNewsProvider,
} from '../data/relations'
import type { Connection } from '../domain/relationship'
import type { UserSummary } from '../domain/user_summary'

interface ConnectionsKey {
  userId: string
  kind: ConnectionsKind
  /** What is searched for; empty for the whole list. */
  text: string
}

/** Who follows a member, or whom the member follows. */
export const connectionsProvider = controllerFamily(
  'connections',
  (ref, { userId, kind, text }: ConnectionsKey) => {
    const people = ref.watch(peopleRepositoryProvider)
    const isOwn = ref.watch(sessionUserIdProvider) === userId
    let typed: Promise<AbortSignal> | undefined
    const fetchPage = async (cursor?: string) => {
      if (text !== '') typed ??= debouncedSearch(ref, async signal => signal)
      return people.connections(kind, userId, text, cursor, await typed)
    }
    /** Whether the change takes somebody off the member's own list: one of them follows the other no more. */
    const isGone = ({ outcome }: RelationChange) =>
      isOwn && (kind === 'following' ? outcome.follow === 'none' : outcome.followsYou === false)
    return connectionList(ref, fetchPage, isGone)
  },
)

/** Members, and how the signed-in one stands to them. What the signed-in member changes shows at once. */
export function connectionList(
  ref: Ref,
  fetchPage: (cursor?: string) => Promise<Page<Connection>>,
  isGone: (change: RelationChange) => boolean = () => false,
) {
  const list = accountList<Connection>(ref, { keyOf: ({ user }) => user.id, fetchPage }, relationNewsProvider)
  onRelationChange(ref, change =>
    list.update(rows =>
      rows.flatMap(row => {
        if (row.user.id !== change.userId) return row
        return isGone(change) ? [] : { ...row, relationship: { ...row.relationship, ...change.outcome } }
      }),
    ),
  )
  return list
}

/** Members who are in the signed-in member's list until one of these things is done to them. */
function listUntil(
  ref: Ref,
  actions: readonly RelationAction[],
  fetchPage: (cursor?: string) => Promise<Page<UserSummary>>,
) {
  const list = accountList<UserSummary>(ref, { keyOf: user => user.id, fetchPage }, relationNewsProvider)
  onRelationChange(
    ref,
    ({ userId, action }) =>
      actions.includes(action) && list.update(users => users.filter(user => user.id !== userId)),
  )
  return list
}

export const followRequestsProvider = controllerProvider('followRequests', ref =>
  listUntil(
    ref,
    ['approveRequest', 'declineRequest', 'block'],
    ref.watch(peopleRepositoryProvider).followRequests,
  ),
)

export const blockedProvider = controllerProvider('blocked', ref =>
  listUntil(ref, ['unblock'], ref.watch(peopleRepositoryProvider).blocked),
)
