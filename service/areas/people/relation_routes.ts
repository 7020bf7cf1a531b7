/*
 * Opens follows, follow requests, blocks and profile visitors to members over HTTP, and lets the
 * control side fill an account with ready-made relations. The member routes check who is asking
 * and who is meant, then leave the change itself to Relations, which also sends the news. Lists
 * are cut into pages last, and only the rows of the page are turned into members. In each pair the
 * order of the ids carries the meaning, so swapping them turns follower into followed.
 */
import type { FastifyInstance } from 'fastify'
import { expect, integer, object, optional, uuid } from '../../kit/checks'
import { type Page, pageAfter } from '../../kit/paging'
import { plain } from '../../kit/plain'
import { Refusal } from '../../kit/refusal'
import type { World } from '../../world'
import { type Link, placeOf } from './links'

interface ForMember {
  Params: { id: string }
}
interface ForList extends ForMember {
  Querystring: { cursor?: string; q?: string }
}

export function relationRoutes(v1: FastifyInstance, { members, relations }: World) {
  /** Members who have left, or have blocked the one who asks, are nowhere to be found. */
  function other(viewerId: string, id: string) {
    const member = members.get(id)
    if (id === viewerId) throw new Refusal(400, 'invalid_request', {}, 'One has no relation with oneself')
    // Looks in one direction only. A block by the asker passes, and the follow route answers it
    // with its own 409.
    if (relations.blocks.has(id, viewerId)) throw new Refusal(404, 'not_found')
    return member
  }

  // For lists that belong to the asker alone, so no check of access is made here.
  function users(links: Link[], cursor: string | undefined) {
    const page = pageAfter(links, cursor, placeOf)
    return { ...page, items: page.items.map(([id]) => ({ user: members.summary(members.get(id)) })) }
  }

  function connections(viewerId: string, id: string, links: Link[], { cursor, q }: ForList['Querystring']) {
    // One's own lists pass, as do those of a public account; a private one needs a follow, and a
    // block in either direction closes both.
    if (!relations.canSee(viewerId, members.get(id))) throw new Refusal(403, 'private_account')
    const wanted = plain(q ?? '').trim()
    const shown = links.filter(([each]) => {
      // Someone the viewer has blocked stays in the list, and blockedByYou in the relationship
      // says so.
      if (relations.blocks.has(each, viewerId)) return false
      if (!wanted) return true
      const { displayName, username } = members.get(each)
      // The two names are treated differently: the display name goes through plain as wanted did,
      // the username is compared as stored.
      return plain(displayName).includes(wanted) || username.includes(wanted)
    })
    const page: Page<Link> = pageAfter(shown, cursor, placeOf)
    const items = page.items.map(([each]) => ({
      user: members.summary(members.get(each)),
      relationship: relations.between(viewerId, each),
    }))
    return { ...page, items }
  }

  v1.put<ForMember>('/follows/:id', async ({ memberId, params }) => {
    const member = other(memberId, params.id)
    if (relations.blocks.has(memberId, member.id)) throw new Refusal(409, 'blocked', {}, 'Unblock them first')
    return { status: relations.follow(memberId, member) }
  })
  v1.delete<ForMember>('/follows/:id', async ({ memberId, params }) => {
    relations.unfollow(memberId, other(memberId, params.id).id)
    return {}
  })
  v1.delete<ForMember>('/follows/followers/:id', async ({ memberId, params }) => {
    relations.removeFollower(memberId, other(memberId, params.id).id)
    return {}
  })
  v1.get<ForList>('/follows/:id/followers', async ({ memberId, params: { id }, query }) =>
    connections(memberId, id, relations.follows.to(id), query),
  )
  v1.get<ForList>('/follows/:id/following', async ({ memberId, params: { id }, query }) =>
    connections(memberId, id, relations.follows.from(id), query),
  )

  v1.get<ForList>('/follows/requests', async ({ memberId, query }) =>
    users(relations.requests.to(memberId), query.cursor),
  )
  v1.get('/requests/count', async ({ memberId }) => ({ follows: relations.requests.countTo(memberId) }))
  v1.post<ForMember>('/follows/requests/:id/approve', async ({ memberId, params }) => {
    relations.approve(memberId, other(memberId, params.id).id)
    return {}
  })
  v1.delete<ForMember>('/follows/requests/:id', async ({ memberId, params }) => {
    relations.decline(memberId, other(memberId, params.id).id)
    return {}
  })

  v1.get<ForList>('/users/me/profile-visitors', async ({ memberId, query }) => {
    // Stricter than the follower lists: a block in either direction hides the visitor.
    const seen = relations.visits.to(memberId).filter(([id]) => !relations.isBlocked(id, memberId))
    return users(seen, query.cursor)
  })

  v1.get<ForList>('/blocks', async ({ memberId, query }) =>
    users(relations.blocks.from(memberId), query.cursor),
  )
  // Two members may block each other, so this works also for somebody who has blocked the one who asks.
  v1.put<ForMember>('/blocks/:id', async ({ memberId, params }) => {
    if (params.id === memberId) throw new Refusal(400, 'invalid_request', {}, 'One cannot block oneself')
    relations.block(memberId, members.get(params.id).id)
    return {}
  })
  // Uses members.get and not other, which would answer 404 if the blocked member had also blocked
  // the asker, and so leave the block in place.
  v1.delete<ForMember>('/blocks/:id', async ({ memberId, params }) => {
    relations.unblock(memberId, members.get(params.id).id)
    return {}
  })
}

const many = optional(integer(0, 20_000))
const relationsChecks = object({ memberId: uuid, followers: many, following: many, requests: many })

export function relationControls(control: FastifyInstance, { members, relations, realtime, news }: World) {
  control.post('/relations', async request => {
    const { memberId, followers = 0, following = 0, requests = 0 } = expect(relationsChecks, request.body)
    members.get(memberId)
    // Nobody with a follow, request or block in either direction is chosen, so each link made
    // below is new.
    const strangers = Array.from(members.all, each => each.id).filter(
      id =>
        id !== memberId &&
        !relations.isBlocked(id, memberId) &&
        [relations.follows, relations.requests].every(
          each => !each.has(id, memberId) && !each.has(memberId, id),
        ),
    )
    // Takes from the front of the shared list, so nobody is chosen twice. With 5 strangers,
    // followers 3 and following 4 give 3 and then 2, and requests gets none; the answer holds the
    // ids really used.
    const come = (count: number, link: (id: string) => void) => {
      const chosen = strangers.splice(0, count)
      for (const id of chosen) link(id)
      return chosen
    }
    return {
      followers: come(followers, id => {
        // Adds the link directly instead of calling follow, so neither a private account nor the
        // following limit matters, and the events have to be sent here.
        relations.follows.add(id, memberId)
        realtime.emit(memberId, 'follow:received')
        news.emit('did', { type: 'FOLLOW', byId: id, toId: memberId })
      }),
      following: come(following, id => {
        relations.follows.add(memberId, id)
        realtime.emit(memberId, 'follow:approved')
        realtime.emit(id, 'follow:received')
        news.emit('did', { type: 'FOLLOW', byId: memberId, toId: id })
      }),
      requests: come(requests, id => {
        relations.requests.add(id, memberId)
        realtime.emit(memberId, 'follow:requested')
        news.emit('did', { type: 'FOLLOW_REQUEST', byId: id, toId: memberId })
      }),
    }
  })
}
