/*
 * Puts cases, sanctions and audit entries straight into the world, so that a state can be set up
 * without the member or staff routes. Each handler checks its body, fills in what was left out and
 * answers with an id. They write through the world's own parts, the same ones that the other
 * routes use.
 */
import type { FastifyInstance } from 'fastify'
import {
  anything,
  expect,
  flag,
  integer,
  object,
  oneOf,
  optional,
  record,
  text,
  uuid,
} from '../../kit/checks'
import type { World } from '../../world'
import { AuditLog } from './audit_log'
import { Cases } from './cases'
import { examplesFor } from './examples'
import { reasons, targetTypes } from './reports'
import { type SanctionReason, Sanctions, sanctionTypes } from './sanctions'

const caseChecks = object({
  targetType: oneOf(...targetTypes),
  reason: optional(oneOf(...reasons)),
  source: optional(oneOf('USER', 'AUTOMOD')),
  autoHidden: optional(flag),
})

const sanctionChecks = object({
  memberId: uuid,
  type: oneOf(...sanctionTypes),
  /** An object as the service itself writes it, or the words of a member of the staff. */
  reason: (value, name) =>
    (typeof value === 'string' ? { kind: 'staff', text: value } : record(value, name)) as SanctionReason,
  /** Left out: the sanction has no end. */
  endsInMs: optional(integer(1)),
})

const entryChecks = object({
  action: text({ min: 1 }),
  meta: anything,
  target: optional(object({ type: text(), id: text() })),
  actorId: optional(uuid),
  subjectId: optional(uuid),
})

export function moderationControls(control: FastifyInstance, world: World) {
  control.post('/cases', async ({ body }) => {
    const { targetType, reason = 'SPAM', source, autoHidden } = expect(caseChecks, body)
    // The first member serves as the viewer, so the example is by somebody else, and the reporter
    // is neither of the two. A report by a user therefore needs a world of at least three members.
    const [first, ...others] = world.members.all
    const { targetId, thing } = examplesFor(first!.id, world)(targetType)
    const reporter = others.find(({ id }) => id !== thing.authorId)!
    const cases = world.part(Cases)
    const found = cases.report(targetType, targetId, thing, {
      reporterId: source === 'AUTOMOD' ? null : reporter.id,
      reason,
      details: null,
      createdAt: Date.now(),
    })
    if (autoHidden) cases.hide(found)
    return { id: found.id }
  })

  control.post('/sanctions', async ({ body }) => {
    const { memberId, type, reason, endsInMs } = expect(sanctionChecks, body)
    const { id } = world.members.get(memberId)
    // endsInMs is a length, not a moment: 60000 becomes lastsMs 60000, and leaving it out becomes
    // null, which stands for no end.
    const sanction = world.part(Sanctions).issue(id, { type, reason, lastsMs: endsInMs ?? null })
    return { id: sanction.id }
  })

  control.post('/audit', async ({ body }) => {
    const { target, actorId = null, subjectId = null, ...entry } = expect(entryChecks, body)
    // Without a target the entry is about its subject, as a user.
    const about = target ?? { type: 'user', id: subjectId ?? '' }
    return { id: world.part(AuditLog).add({ ...entry, target: about, actorId, subjectId }).id }
  })
}
