/*
 * Shows staff the members with their strikes, sanctions and invitations, and lets them impose a
 * sanction or take back a sanction or strike. The reading routes are guarded by one shared
 * permission, while the writing routes run the staff checks in their own bodies. The checks for
 * lifting serve twice: as the guard in the delete routes and, through staff.allows, as part of
 * canLift in a record. What is offered and what is accepted thus follow the same permission rule.
 */
import type { FastifyInstance } from 'fastify'
import { pageFrom } from '../../kit/paging'
import type { World } from '../../world'
import { Invitations } from '../accounts/invitations'
import { membersLike } from '../people/member_search'
import { Presence } from '../presence/presence'
import { draftedSanction } from './drafted_sanction'
import { isInForce, type Sanction, Sanctions } from './sanctions'
import { Staff } from './staff'
import { type Strike, Strikes } from './strikes'

interface ForOne {
  Params: { id: string }
}
interface ForList extends ForOne {
  Querystring: { cursor?: string; q?: string }
}

/** The tree of those who came through a member is counted no further. */
const mostOfTree = 1000

/** What the staff know of each member, and what they decide about them. */
export function recordRoutes(v1: FastifyInstance, world: World) {
  const { members, logins } = world
  const [staff, sanctions, strikes] = [world.part(Staff), world.part(Sanctions), world.part(Strikes)]
  const [invitations, presence] = [world.part(Invitations), world.part(Presence)]
  const reviewers = staff.needs('reports.review')

  v1.get<ForList>('/moderation/users', reviewers, async ({ query: { q, cursor } }) => {
    const wanted = q?.trim()
    // A search of blanks counts as none and lists everybody.
    const page = pageFrom(wanted ? membersLike(members.all, wanted) : [...members.all], cursor)
    const items = page.items.map(({ id, gender }) => ({
      ...staff.user(id),
      gender,
      ...presence.activityOf(id),
      platforms: [...logins.platformsOf(id)],
    }))
    return { ...page, items }
  })

  // When find has no such member, canDecide is false without asking staff, so a record can still
  // be read after its member has gone.
  v1.get<ForOne>('/moderation/users/:id', reviewers, async ({ memberId, params: { id } }) => ({
    user: staff.record(id),
    canDecide: members.find(id) !== undefined && staff.canDecide(memberId, id),
    strikes: strikes.of(id).map(each => ({
      id: each.id,
      reason: each.reason,
      createdAt: new Date(each.createdAt).toISOString(),
      revokedAt: each.revokedAt === null ? null : new Date(each.revokedAt).toISOString(),
      canLift: each.revokedAt === null && staff.allows(() => checkStrike(memberId, each)),
    })),
    sanctions: sanctions.of(id).map(each => ({
      ...sanctions.viewForStaff(each),
      canLift: isInForce(each) && staff.allows(() => checkSanction(memberId, each)),
    })),
  }))

  v1.get<ForOne>('/moderation/users/:id/invitations', reviewers, async ({ params: { id } }) => {
    const chain = invitations.invitersOf(id)
    // The count has to pass the cap to be told apart from it: 1000 gives tree 1000 uncapped, 1001
    // gives 1000 with treeCapped set.
    const tree = invitations.countTree(id)
    return {
      chain: chain.map(each => staff.record(each)),
      root: chain.length === 0,
      invited: invitations.allowance(id).joined,
      tree: Math.min(tree, mostOfTree),
      treeCapped: tree > mostOfTree,
    }
  })
  v1.get<ForList>('/moderation/users/:id/invitees', reviewers, async ({ params, query }) => {
    const page = invitations.joined(params.id, query.cursor)
    return { ...page, items: page.items.map(each => staff.user(each)) }
  })

  function checkStrike(staffId: string, strike: Strike) {
    staff.check(staffId, 'sanctions.temporary', 'sanctions.permanent')
    staff.checkDecision(staffId, strike.memberId)
  }
  function checkSanction(staffId: string, { memberId, type, expiresAt, needsAdminReview }: Sanction) {
    // Having no end makes a MUTE or BAN grave, but not a WARNING. Grave ones take the permanent
    // permission; for the rest, such as a BAN of 7 days, the temporary one will do.
    const isGrave = needsAdminReview || (expiresAt === null && type !== 'WARNING')
    staff.check(staffId, 'sanctions.permanent', ...(isGrave ? [] : (['sanctions.temporary'] as const)))
    staff.checkDecision(staffId, memberId)
  }

  v1.post<ForOne>('/moderation/users/:id/sanctions', async ({ memberId, params, body }) => {
    // The issuer's permission and the draft are checked first and issue comes last, so a refusal
    // leaves the member untouched.
    const sanction = draftedSanction(world, memberId, body)
    const { id } = members.get(params.id)
    staff.checkDecision(memberId, id)
    sanctions.issue(id, sanction)
    return {}
  })
  v1.delete<ForOne>('/moderation/sanctions/:id', async ({ memberId, params }) => {
    // The sanction is needed first, since its type, end and member decide who may lift it.
    const sanction = sanctions.find(params.id)
    checkSanction(memberId, sanction)
    sanctions.lift(sanction, memberId)
    return {}
  })
  v1.delete<ForOne>('/moderation/strikes/:id', async ({ memberId, params }) => {
    const strike = strikes.find(params.id)
    checkStrike(memberId, strike)
    strikes.withdraw(strike, memberId)
    return {}
  })
}
