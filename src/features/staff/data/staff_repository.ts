/*
 * Turns each staff request into one call on the API client: a path, the reader for the answer, and
 * where needed a query or a body. Nothing is kept here besides that client, so the class neither
 * caches an answer nor announces a change. Names of statuses and roles leave through `apiName`,
 * the counterpart of the enum readers in the domain. Calls that change something pass no reader,
 * so whoever wants the new state has to read it again.
 */
import type { ApiClient } from '@/core/network/api_client'
import { apiName } from '@/core/network/api_enum'
import { path } from '@/core/network/api_path'
import { apiClientProvider } from '@/core/providers'
import { provider } from '@/platform/container/container'
import { readAuditEntry } from '../domain/audit_entry'
import { readInvitationLimit, readInvitationPolicy, readInviteChain } from '../domain/invitations'
import { type CaseStatus, readCaseDetails, readCaseSummary } from '../domain/moderation_case'
import { readDirectoryEntry, readStaffUser, type StaffRole } from '../domain/staff_user'
import { readStanding } from '../domain/standing'

/** All that staff read at the service and change there. Decisions and sanctions leave as parcels. */
export class StaffRepository {
  constructor(private readonly api: ApiClient) {}

  /** The cases with this status, those with the highest priority first. */
  cases(status: CaseStatus, cursor?: string) {
    return this.api.getPage(path`/moderation/cases`, readCaseSummary, {
      query: { status: apiName(status), cursor },
    })
  }

  /**
   * Brings what a summary from `cases` lacks, such as the content, the reports and `canDecide`.
   * The reader takes the target type first and chooses by it how to read the content.
   */
  case(id: string) {
    return this.api.getObject(path`/moderation/cases/${id}`, readCaseDetails)
  }

  /** Gives the case to the signed-in member, also when somebody else has it. */
  assignCase(id: string) {
    return this.api.send('POST', path`/moderation/cases/${id}/assign`)
  }

  /** Members about whom an admin decides. */
  escalations() {
    return this.api.getList(path`/moderation/escalations`, readStaffUser, { isWhole: true })
  }

  /** Without a text, all members. */
  people(text: string, cursor?: string) {
    // An empty text becomes undefined here and so counts as none; a text of spaces alone is sent
    // as it is.
    return this.api.getPage(path`/moderation/users`, readDirectoryEntry, {
      query: { q: text || undefined, cursor },
    })
  }

  /**
   * An answer without `user` is a valid one and means that there is no such member.
   */
  standing(memberId: string) {
    return this.api.getObject(path`/moderation/users/${memberId}`, readStanding)
  }

  inviteChain(memberId: string) {
    return this.api.getObject(path`/moderation/users/${memberId}/invitations`, readInviteChain)
  }

  invitees(memberId: string, cursor?: string) {
    return this.api.getPage(path`/moderation/users/${memberId}/invitees`, readStaffUser, {
      query: { cursor },
    })
  }

  liftSanction(id: string) {
    return this.api.send('DELETE', path`/moderation/sanctions/${id}`)
  }

  liftStrike(id: string) {
    return this.api.send('DELETE', path`/moderation/strikes/${id}`)
  }

  audit(cursor?: string) {
    return this.api.getPage(path`/admin/audit`, readAuditEntry, { query: { cursor } })
  }

  /**
   * The role goes out in the service's spelling: 'moderator' is sent as 'MODERATOR'.
   */
  setRole(memberId: string, role: StaffRole) {
    return this.api.send('PUT', path`/admin/users/${memberId}/role`, { body: { role: apiName(role) } })
  }

  invitationLimit(memberId: string) {
    return this.api.getObject(path`/admin/users/${memberId}/invite-limit`, readInvitationLimit)
  }

  /**
   * Sets the member's own limit, the one that `invitationLimit` reads as `override`. Callers find
   * the highest number in `maxLimit` there. Zero is sent as a limit like any other; only
   * `clearInvitationLimit` takes the own limit away.
   */
  setInvitationLimit(memberId: string, limit: number) {
    return this.api.send('PUT', path`/admin/users/${memberId}/invite-limit`, { body: { limit } })
  }

  /** Removes the member's own limit: the common one applies again. */
  clearInvitationLimit(memberId: string) {
    return this.api.send('DELETE', path`/admin/users/${memberId}/invite-limit`)
  }

  invitationPolicy() {
    return this.api.getObject(path`/admin/invites/policy`, readInvitationPolicy)
  }

  setInvitationPolicy(perPerson: number) {
    return this.api.send('PUT', path`/admin/invites/policy`, { body: { perPerson } })
  }
}

export const staffRepositoryProvider = provider(
  'staffRepository',
  ref => new StaffRepository(ref.watch(apiClientProvider)),
)
