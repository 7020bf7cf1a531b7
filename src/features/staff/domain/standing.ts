import { type Json, present } from '@/core/json'
import { type ReportReason, reportReasons } from '@/features/moderation/domain/report_reason'
import { readSanction, type Sanction } from '@/features/moderation/domain/sanction'
import { readStaffUser, type StaffUser } from './staff_user'

/** A member's record: what was decided about them. */
export interface UserStanding {
  /** Absent: there is no such member. */
  readonly user?: StaffUser
  readonly strikes: readonly Strike[]
  readonly sanctions: readonly StaffSanction[]
  /** Whether the member of the staff who asks may change their role and sanction them. */
  readonly canDecide: boolean
}

export interface StaffSanction extends Sanction {
  readonly canLift: boolean
}

export interface Strike {
  readonly id: string
  readonly reason: ReportReason
  readonly createdAt: Date
  /** When it was lifted. */
  readonly revokedAt?: Date
  readonly canLift: boolean
}

export const readStanding = (json: Json): UserStanding =>
  present({
    user: json.optional.object('user', readStaffUser),
    strikes: json.list('strikes', readStrike),
    sanctions: json.wholeList('sanctions', each => ({
      ...readSanction(each),
      canLift: each.boolean('canLift'),
    })),
    canDecide: json.boolean('canDecide'),
  })

const readStrike = (json: Json): Strike =>
  present({
    id: json.text('id'),
    reason: json.enum('reason', reportReasons),
    createdAt: json.time('createdAt'),
    revokedAt: json.optional.time('revokedAt'),
    canLift: json.boolean('canLift'),
  })
