/*
 * Provides the paged lists of the staff pages: cases, members, invitees and the log. Each joins a
 * page request of the repository to the change events that concern it, and accountList does the
 * paging. The case queue also edits its loaded entries as soon as a change is told.
 */
import { debouncedSearch } from '@/core/network/search_as_you_type'
import { accountList } from '@/core/paging/account_list'
import { caseNewsProvider } from '@/features/moderation/data/moderation_events'
import { controllerFamily, controllerProvider } from '@/platform/container/container'
import { allowanceChangesProvider, caseChangesProvider, standingChangesProvider } from '../data/staff_changes'
import { staffRepositoryProvider } from '../data/staff_repository'
import type { AuditEntry } from '../domain/audit_entry'
import type { CaseStatus, CaseSummary } from '../domain/moderation_case'
import type { StaffDirectoryEntry, StaffUser } from '../domain/staff_user'

const keyOf = ({ id }: { id: string }) => id

/**
 * There is one queue for each status, and it holds only cases of that status.
 */
export const caseQueueProvider = controllerFamily('caseQueue', (ref, status: CaseStatus) => {
  const staff = ref.watch(staffRepositoryProvider)
  const source = { keyOf, fetchPage: (cursor?: string) => staff.cases(status, cursor) }
  // What others decide interests who looks for work; those who look back see it when they come again.
  const news = status === 'open' ? [caseNewsProvider] : []
  const queue = accountList<CaseSummary>(ref, source, caseChangesProvider, ...news)
  // Edits only cases already in the queue; one that has just gained this status is not inserted
  // here.
  const heard = ref.watch(caseChangesProvider).listen(({ id, outcome }) =>
    queue.update(cases =>
      cases.flatMap(each => {
        if (each.id !== id) return each
        const now = { ...each, ...outcome }
        // An outcome with only an assigneeId keeps the case in place with its new assignee. One
        // with a different status yields an empty array, which flatMap drops from the list.
        return now.status === status ? now : []
      }),
    ),
  )
  // Without this, the listener would go on updating a queue that has been disposed of.
  ref.onDispose(heard)
  return queue
})

/** All members, or those whose name or username has `text`. */
export const staffPeopleProvider = controllerFamily('staffPeople', (ref, text: string) => {
  const staff = ref.watch(staffRepositoryProvider)
  // Shared by all pages of one search, so the wait for typing to pause happens once and later
  // pages await a promise that has already settled.
  let typed: Promise<unknown> | undefined
  const fetchPage = async (cursor?: string) => {
    // An empty text is not debounced: `typed` stays undefined and the full list is requested at
    // once.
    if (text !== '') typed ??= debouncedSearch(ref, async () => {})
    await typed
    return staff.people(text, cursor)
  }
  return accountList<StaffDirectoryEntry>(ref, { keyOf, fetchPage }, standingChangesProvider)
})

/** Whom a member has invited. */
export const inviteesProvider = controllerFamily('invitees', (ref, memberId: string) => {
  const staff = ref.watch(staffRepositoryProvider)
  const fetchPage = (cursor?: string) => staff.invitees(memberId, cursor)
  return accountList<StaffUser>(ref, { keyOf, fetchPage }, standingChangesProvider)
})

/** The log of what staff did. It is read again after each change that is made here. */
export const auditProvider = controllerProvider('audit', ref => {
  const staff = ref.watch(staffRepositoryProvider)
  const source = { keyOf, fetchPage: (cursor?: string) => staff.audit(cursor) }
  const changes = [caseChangesProvider, standingChangesProvider, allowanceChangesProvider]
  return accountList<AuditEntry>(ref, source, ...changes)
})
