/*
 * Turns an unchecked request body into a sanction that can be issued, taking the permitted length
 * from what the issuer may do.
 */
import { expect, integer, object, oneOf, optional, text } from '../../kit/checks'
import type { World } from '../../world'
import { day, type NewSanction, sanctionTypes } from './sanctions'
import { Staff } from './staff'

/** The sanction that somebody of the staff asks for, if they may give it. */
export function draftedSanction(world: World, issuerId: string, draft: unknown): NewSanction {
  const staff = world.part(Staff)
  staff.check(issuerId, 'sanctions.temporary', 'sanctions.permanent')
  const limits = world.config.rules.moderation
  const longest = staff.has(issuerId, 'sanctions.permanent')
    ? limits.maxSanctionDays
    : limits.maxTemporaryDays
  const checks = object({
    type: oneOf(...sanctionTypes),
    reason: text({ min: limits.sanctionReasonMin, max: limits.sanctionReasonMax }),
    days: optional(integer(1, longest)),
  })
  const { type, reason: words, days } = expect(checks, draft, 'sanction')
  // Left out, days means no end, which only the permanent permission allows. A WARNING is exempt
  // and its days are ignored: 3 days give a MUTE 3 * day, but a WARNING null.
  if (type !== 'WARNING' && days === undefined) staff.check(issuerId, 'sanctions.permanent')
  const lastsMs = type === 'WARNING' || days === undefined ? null : days * day
  return { type, reason: { kind: 'staff', text: words }, lastsMs, issuerId }
}
