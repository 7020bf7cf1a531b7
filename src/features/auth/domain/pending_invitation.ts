import { type Json, type JsonObject, present } from '@/core/json'
import { readUserSummary, type UserSummary, writeUserSummary } from '@/features/people/domain/user_summary'

/** An invitation that somebody has opened and not used yet. */
export interface PendingInvitation {
  /** As it was typed or read from a link: the service ignores its separators and its case. */
  readonly code: string
  /** Absent when Tavo itself invites. */
  readonly inviter?: UserSummary
}

export const readPendingInvitation = (json: Json): PendingInvitation =>
  present({ code: json.text('code'), inviter: json.optional.object('inviter', readUserSummary) })

export const writePendingInvitation = ({ code, inviter }: PendingInvitation): JsonObject => ({
  code,
  inviter: inviter ? writeUserSummary(inviter) : null,
})
