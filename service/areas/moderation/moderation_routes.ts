/*
 * Serves members who report something or read their sanction notices, and staff who work through
 * the resulting cases. A report is looked up on behalf of its sender and filed with Cases, where
 * staff list, open, assign and resolve it. A sanction inside a decision passes through
 * draftedSanction, which applies the limits of the one who decides.
 */
import type { FastifyInstance } from 'fastify'
import { expect, flag, object, oneOf, optional, record, text, uuid } from '../../kit/checks'
import { pageAfter } from '../../kit/paging'
import type { World } from '../../world'
import { Cases, type Decision, statuses } from './cases'
import { draftedSanction } from './drafted_sanction'
import { reasons, targetTypes } from './reports'
import { Sanctions } from './sanctions'
import { Staff } from './staff'
import { thingsIn } from './things'

interface ForOne {
  Params: { id: string }
}
interface ForCases {
  Querystring: { status?: string; cursor?: string }
}

/** What every member may do. */
export function reportRoutes(v1: FastifyInstance, world: World) {
  const [cases, sanctions, things] = [world.part(Cases), world.part(Sanctions), thingsIn(world)]

  v1.post('/reports', async ({ memberId, body }) => {
    const { reportDetailsMax } = world.config.rules.moderation
    const checks = object({
      targetType: oneOf(...targetTypes),
      targetId: uuid,
      reason: oneOf(...reasons),
      contextId: optional(uuid),
      details: optional(text({ min: 1, max: reportDetailsMax })),
    })
    const { targetType, targetId, reason, contextId, details = null } = expect(checks, body)
    // The context tells where to look: the conversation for a MESSAGE, the post for a COMMENT. The
    // lookup comes before the filing, so a throw here leaves no case behind.
    const thing = things[targetType](memberId, targetId, contextId)
    cases.report(targetType, targetId, thing, {
      reporterId: memberId,
      reason,
      details,
      createdAt: Date.now(),
    })
    return {}
  })

  v1.get('/moderation/me/notices', async ({ memberId }) => ({
    sanctions: sanctions.pending(memberId).map(each => sanctions.view(each)),
  }))
  v1.delete<ForOne>('/moderation/me/notices/:id', async ({ memberId, params }) => {
    // Only the member's own notices are searched; an id that matches none changes nothing and gets
    // the same reply.
    for (const each of sanctions.pending(memberId)) if (each.id === params.id) each.isPending = false
    return {}
  })
}

export function caseRoutes(v1: FastifyInstance, world: World) {
  const [cases, staff] = [world.part(Cases), world.part(Staff)]
  const reviewers = staff.needs('reports.review')

  v1.get<ForCases>('/moderation/cases', reviewers, async ({ memberId, query }) => {
    const status = expect(oneOf(...statuses), query.status, 'status')
    const page = pageAfter(cases.with(status, memberId), query.cursor, cases.placeOf)
    return { ...page, items: page.items.map(each => cases.summary(each)) }
  })
  v1.get<ForOne>('/moderation/cases/:id', reviewers, async ({ memberId, params }) =>
    cases.details(cases.seenBy(memberId, params.id), memberId),
  )
  v1.post<ForOne>('/moderation/cases/:id/assign', reviewers, async ({ memberId, params }) => {
    cases.assign(params.id, memberId)
    return {}
  })

  v1.post<ForOne>(
    '/moderation/cases/:id/resolve',
    staff.needs('reports.review', 'content.hide'),
    async ({ memberId, params, body }) => {
      // The decision is read in full before resolve starts, so a refused body or sanction leaves
      // the case as it was. The details are fetched afterwards to show the outcome.
      cases.resolve(params.id, memberId, readDecision(memberId, body))
      return cases.details(cases.seenBy(memberId, params.id), memberId)
    },
  )

  // Reads decision alone first, to choose which fields to require. Every value but DISMISS goes to
  // the VIOLATION checks, so an unknown one is refused there.
  function readDecision(memberId: string, body: unknown): Decision {
    const note = optional(text({ min: 1, max: world.config.rules.moderation.decisionNoteMax }))
    const { decision } = expect(record, body)
    if (decision === 'DISMISS') return expect(object({ decision: oneOf('DISMISS'), note }), body)
    const { sanction, ...rest } = expect(
      object({
        decision: oneOf('VIOLATION'),
        reason: oneOf(...reasons),
        removeContent: flag,
        strike: flag,
        sanction: optional(record),
        note,
      }),
      body,
    )
    // Up to here the sanction is only known to be a record; its fields are checked now. Without
    // one, the key is left off.
    return { ...rest, ...(sanction && { sanction: draftedSanction(world, memberId, sanction) }) }
  }

  v1.get('/moderation/escalations', reviewers, async () => staff.escalated.map(each => staff.user(each)))
}
