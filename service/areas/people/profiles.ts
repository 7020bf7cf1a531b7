/*
 * Shows members to each other: search, a single profile and the visits that profiles receive. A
 * member who has blocked the viewer is left out of all three, as if they did not exist. The
 * viewer's own blocks hide nobody here, so the profile of somebody they blocked still opens.
 */
import type { FastifyInstance } from 'fastify'
import { type Language, languageOf } from '../../kit/conventions'
import { pageFrom } from '../../kit/paging'
import { Refusal } from '../../kit/refusal'
import type { World } from '../../world'
import { Posts } from '../posts/posts'
import { membersLike } from './member_search'
import type { Member } from './members'

export function countsOf(world: World, id: string) {
  const { follows } = world.relations
  return {
    posts: world.part(Posts).of(id).length,
    followers: follows.countTo(id),
    following: follows.countFrom(id),
  }
}

function profile(world: World, viewerId: string, member: Member, language: Language) {
  const { members, relations } = world
  return {
    ...members.face(member, language),
    counts: countsOf(world, member.id),
    canSeeContent: relations.canSee(viewerId, member),
    relationship: viewerId === member.id ? null : relations.between(viewerId, member.id),
  }
}

export function profileRoutes(v1: FastifyInstance, world: World) {
  const { members, relations, config, realtime } = world

  function visible(viewerId: string, reference: string) {
    const member = members.find(reference)
    if (!member || relations.blocks.has(member.id, viewerId)) throw new Refusal(404, 'not_found')
    return member
  }

  v1.get<{ Querystring: { q?: string; cursor?: string } }>(
    '/profiles/search',
    async ({ memberId, query }) => {
      const wanted = (query.q ?? '').trim()
      const isLongEnough = [...wanted.replace(/^@/, '')].length >= config.rules.people.searchMin
      const found = isLongEnough ? membersLike(members.all, wanted) : []
      // Done before paging, so that a page is not left short by hidden members.
      const open = found.filter(({ id }) => !relations.blocks.has(id, memberId))
      const page = pageFrom(open, query.cursor)
      return { ...page, items: page.items.map(each => members.summary(each)) }
    },
  )

  v1.get<{ Params: { reference: string } }>('/profiles/:reference', async request =>
    profile(
      world,
      request.memberId,
      visible(request.memberId, request.params.reference),
      languageOf(request),
    ),
  )

  v1.post<{ Params: { reference: string } }>('/profiles/:reference/visit', async ({ memberId, params }) => {
    const visitor = members.get(memberId)
    const visited = visible(memberId, params.reference)
    const isUnseen = visitor.hasTavoPlus && visitor.profileIncognito
    // Compares the members found, not the reference in the path, so opening one's own profile by
    // username is no visit either.
    if (visited !== visitor && !isUnseen) {
      // Taking the old visit away first puts this one at the top and keeps one row for each
      // visitor.
      relations.visits.remove(memberId, visited.id)
      relations.visits.add(memberId, visited.id)
      realtime.emit(visited.id, 'profile:visits_changed')
    }
    return {}
  })
}
