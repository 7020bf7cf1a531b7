import { integers } from '@/core/config/config_part'
import { type Json, present } from '@/core/json'
import { readStaffUser, type StaffUser } from './staff_user'

/** How a member came to Tavo, and who came through them. */
export interface InviteChain {
  /** Who invited them, and who invited those. */
  readonly chain: readonly StaffUser[]
  /** Invited by nobody but Tavo. */
  readonly root: boolean
  /** How many people they invited themselves. */
  readonly invited: number
  /** How many people came through them in all, also through those whom they invited. */
  readonly tree: number
  /** The service has stopped counting at `tree`. */
  readonly treeCapped: boolean
}

export const readInviteChain = (json: Json): InviteChain => ({
  chain: json.wholeList('chain', readStaffUser),
  root: json.boolean('root'),
  ...integers(json, 'invited', 'tree'),
  treeCapped: json.boolean('treeCapped'),
})

/** How many people may join with a member's invitations, ever. */
export interface UserInvitationLimit {
  /** The limit in force: the member's own, or the common one. */
  readonly limit: number
  /** The member's own. Absent: the common one applies. */
  readonly override?: number
  readonly defaultLimit: number
  readonly joined: number
  readonly remaining: number
  readonly maxLimit: number
}

export const readInvitationLimit = (json: Json): UserInvitationLimit =>
  present({
    ...integers(json, 'limit', 'defaultLimit', 'joined', 'remaining', 'maxLimit'),
    override: json.optional.integer('override'),
  })

/** The common allowance, and the highest that may be set. */
export const readInvitationPolicy = (json: Json) => integers(json, 'perPerson', 'maxLimit')
