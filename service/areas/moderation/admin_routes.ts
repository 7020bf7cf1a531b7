/*
 * Registers the routes for roles, verified badges, invitation limits and the audit log. Each one
 * is guarded by a permission through staff.needs. The changing routes share one pattern: check the
 * body, compare with the present value, return early if nothing would change, then write the log
 * entry and carry out the change. The log therefore holds real changes only, with the member who
 * made them as actor.
 */
import type { FastifyInstance } from 'fastify'
import { expect, flag, integer, object, oneOf } from '../../kit/checks'
import { pageAfter } from '../../kit/paging'
import { Refusal } from '../../kit/refusal'
import type { World } from '../../world'
import { highestLimit, Invitations } from '../accounts/invitations'
import { Inbox } from '../notifications/inbox'
import { permissionsOf } from '../people/roles'
import { AuditLog, aboutMember } from './audit_log'
import { Staff } from './staff'

interface ForOne {
  Params: { id: string }
}

/**
 * ADMIN is left out, so nobody can be made an admin through this route.
 */
const roleChecks = object({ role: oneOf('USER', 'MODERATOR') })
const badgeChecks = object({ isVerified: flag })
const limitChecks = object({ limit: integer(0, highestLimit) })
const policyChecks = object({ perPerson: integer(0, highestLimit) })

/** What only a few of the staff may do. */
export function adminRoutes(v1: FastifyInstance, world: World) {
  const { members, logins } = world
  const [staff, log, invitations] = [world.part(Staff), world.part(AuditLog), world.part(Invitations)]

  v1.put<ForOne>(
    '/admin/users/:id/role',
    staff.needs('moderators.manage'),
    async ({ memberId: actorId, params, body }) => {
      const { role } = expect(roleChecks, body)
      const member = members.get(params.id)
      // These refusals come before the comparison below, so that setting one's own role is refused
      // even if it would change nothing.
      if (member.id === actorId) throw new Refusal(403, 'own_record')
      if (member.role === 'ADMIN') throw new Refusal(403, 'role_fixed')
      if (member.role === role) return {}
      log.add({ action: 'user.role.set', actorId, ...aboutMember(member.id), meta: { role } })
      // Permissions are stored beside the role, so both have to change together.
      world.change(member, { role, permissions: permissionsOf[role] })
      // The phones learn what their member may do when they sign in.
      logins.closeAll(member.id)
      return {}
    },
  )

  v1.put<ForOne>(
    '/admin/users/:id/verified',
    staff.needs('users.verify'),
    async ({ memberId: actorId, params, body }) => {
      const { isVerified } = expect(badgeChecks, body)
      const member = members.get(params.id)
      // Without this, a repeated request would log the change and notify the member a second time.
      if (member.isVerified === isVerified) return {}
      log.add({ action: 'user.verified.set', actorId, ...aboutMember(member.id), meta: { isVerified } })
      world.change(member, { isVerified })
      world.part(Inbox).notify(member.id, { kind: isVerified ? 'VERIFIED_GRANTED' : 'VERIFIED_REVOKED' })
      return {}
    },
  )

  const settings = staff.needs('platform.settings')

  /** Refuses admins, who have no allowance that could be changed. */
  function limited(id: string) {
    const member = members.get(id)
    if (member.role === 'ADMIN') throw new Refusal(404, 'not_found', {}, 'Admins have no allowance')
    return member.id
  }
  // Shared by PUT and DELETE, where null stands for no limit of the member's own.
  function setLimit(actorId: string, id: string, limit: number | null) {
    // The value is read before the change because the log entry names both. For an admin, limited
    // throws here, before anything is logged or changed.
    const previous = invitations.allowance(limited(id)).override
    // Setting 5 where the override is already 5 leaves no entry in the log.
    if (previous === limit) return
    log.add({ action: 'invite.user_limit.set', actorId, ...aboutMember(id), meta: { previous, limit } })
    invitations.limit(id, limit)
  }
  v1.get<ForOne>('/admin/users/:id/invite-limit', settings, async ({ params }) =>
    invitations.allowance(limited(params.id)),
  )
  v1.put<ForOne>('/admin/users/:id/invite-limit', settings, async ({ memberId, params, body }) => {
    setLimit(memberId, params.id, expect(limitChecks, body).limit)
    return {}
  })
  v1.delete<ForOne>('/admin/users/:id/invite-limit', settings, async ({ memberId, params }) => {
    setLimit(memberId, params.id, null)
    return {}
  })

  v1.get('/admin/invites/policy', settings, async () => ({
    perPerson: invitations.commonLimit,
    maxLimit: highestLimit,
  }))
  v1.put('/admin/invites/policy', settings, async ({ memberId: actorId, body }) => {
    const { perPerson: limit } = expect(policyChecks, body)
    // Kept before the assignment below, since the entry needs the old limit as well as the new
    // one.
    const previous = invitations.commonLimit
    if (previous === limit) return {}
    const target = { type: 'invite_policy', id: 'common' }
    log.add({ action: 'invite.policy.set', actorId, target, meta: { previous, limit } })
    invitations.commonLimit = limit
    return {}
  })

  v1.get<{ Querystring: { cursor?: string } }>(
    '/admin/audit',
    staff.needs('audit.read'),
    async ({ query }) => {
      // The log is ordered latest first, and the cursor is compared with entry ids.
      const page = pageAfter(log.all, query.cursor, each => each.id)
      const items = page.items.map(({ id, action, target, at, actorId, subjectId, meta }) => ({
        ...{ id, action, target, meta },
        createdAt: new Date(at).toISOString(),
        actor: staff.record(actorId),
        subject: staff.record(subjectId),
      }))
      // The rewritten items replace those of the page, while its other fields go out as they are.
      return { ...page, items }
    },
  )
}
