import { type Json, present } from '@/core/json'
import { mayBeNull } from './may_be_null'
import { readStaffUser, type StaffUser } from './staff_user'

/** One thing that staff or the service did. */
export interface AuditEntry {
  readonly id: string
  /** Such as "case.resolve". There are more than this version knows. */
  readonly action: string
  readonly target: { readonly type: string; readonly id: string }
  readonly createdAt: Date
  /** Absent: the service did it by itself. */
  readonly actor?: StaffUser
  /** Whom it concerns. */
  readonly subject?: StaffUser
  /** Any JSON. */
  readonly meta: unknown
}

export function readAuditEntry(json: Json): AuditEntry {
  const known = mayBeNull(json, 'actor', 'subject', 'meta')
  return {
    ...present({
      actor: known.object('actor', readStaffUser),
      subject: known.object('subject', readStaffUser),
    }),
    id: json.text('id'),
    action: json.text('action'),
    target: json.object('target', target => ({ type: target.text('type'), id: target.text('id') })),
    createdAt: json.time('createdAt'),
    meta: json.raw.meta,
  }
}
