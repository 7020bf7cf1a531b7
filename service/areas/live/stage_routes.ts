/*
 * Puts the stage behind HTTP: viewers ask for a seat, answer invitations and report that they are
 * still there, while hosts see, fill, mute and close the stage. Each handler first finds the
 * stream, through seen for any member who may see it or through hosted for its host alone, and
 * then leaves the work to Stages or StageInvitations. What belongs to a seat is tied to a login
 * and not just to a member.
 */
import type { FastifyInstance } from 'fastify'
import { expect, flag, object } from '../../kit/checks'
import { Refusal } from '../../kit/refusal'
import type { World } from '../../world'
import type { Holder } from '../accounts/logins'
import { membersLike } from '../people/member_search'
import { StageInvitations } from './stage_invitations'
import { Stages } from './stages'
import { Streams } from './streams'

interface ForStream {
  Params: { id: string }
}

interface ForGuest {
  Params: { id: string; userId: string }
}

const answerChecks = object({ accept: flag })
const closedChecks = object({ closed: flag })
const mutedChecks = object({ muted: flag })
const mostCandidates = 50

/** How viewers come on stage, and how hosts fill it. */
export function stageRoutes(v1: FastifyInstance, world: World) {
  const { members, relations } = world
  const streams = world.part(Streams)
  const [stages, invitations] = [world.part(Stages), world.part(StageInvitations)]
  const seen = ({ memberId, params }: Holder & { params: { id: string } }) =>
    streams.seenBy(memberId, params.id)
  // Looks the stream up as any member would and only then compares the host, so moderators get a
  // 403 as well.
  const hosted = (request: Parameters<typeof seen>[0]) => {
    const stream = seen(request)
    if (stream.hostId !== request.memberId) throw new Refusal(403, 'forbidden')
    return stream
  }

  v1.put<ForStream>('/live/:id/guests/ask', async request => {
    const stream = seen(request)
    // With an invitation open the member is to answer that instead. Asking is then no error, but
    // it changes nothing.
    if (!invitations.of(stream).includes(request.memberId)) stages.ask(stream, holderOf(request))
    return {}
  })
  v1.delete<ForStream>('/live/:id/guests/ask', async request => {
    const stream = seen(request)
    if (stream.hostId === request.memberId) throw new Refusal(403, 'forbidden')
    // The standing is that of this login. A second device of the same member therefore cannot take
    // back what the first has asked for, nor end its seat.
    const standing = stages.standingOf(stream, request)
    if (standing === 'ASKED') stages.withdraw(stream, request.memberId)
    // The host has let them on stage before the request was taken back.
    if (standing === 'ON_AIR') stages.takeOff(stream, request.memberId)
    return {}
  })
  v1.post<ForStream>('/live/:id/guests/invite/answer', async request => {
    const { accept } = expect(answerChecks, request.body)
    invitations.answer(seen(request), holderOf(request), accept)
    return {}
  })
  v1.post<ForStream>('/live/:id/guests/heartbeat', async request => {
    stages.heartbeat(seen(request), request)
    return {}
  })

  v1.get<ForStream>('/live/:id/guests', async request => {
    const stream = hosted(request)
    return {
      guests: members.summaries(stream.guestIds),
      asks: members.summaries(stages.asksOf(stream)),
      invites: members.summaries(invitations.of(stream)),
      closed: stages.isClosed(stream),
    }
  })
  v1.get<ForStream & { Querystring: { q?: string } }>('/live/:id/guests/candidates', async request => {
    const stream = hosted(request)
    const { q } = request.query
    const isMutual = (id: string) =>
      relations.follows.has(id, stream.hostId) && relations.follows.has(stream.hostId, id)
    // Goes through all members and keeps those whom invite would not turn down for a ban, a block
    // or a missing follow.
    const possible = [...members.all].filter(({ id }) => invitations.mayInvite(stream, id))
    // A search finds anybody who may be invited, including viewers who do not follow the host.
    // Without one only mutual follows are suggested.
    const found = q ? membersLike(possible, q) : possible.filter(({ id }) => isMutual(id))
    const items = found.slice(0, mostCandidates).map(each => ({ user: members.summary(each) }))
    // There is no further page: beyond 50 matches, a narrower search is the way to the rest.
    return { items, nextCursor: null }
  })
  v1.put<ForGuest>('/live/:id/guests/invites/:userId', async request => {
    invitations.invite(hosted(request), members.get(request.params.userId).id)
    return {}
  })
  v1.delete<ForGuest>('/live/:id/guests/invites/:userId', async request => {
    invitations.cancel(hosted(request), request.params.userId)
    return {}
  })
  v1.post<ForGuest>('/live/:id/guests/asks/:userId/accept', async request => {
    stages.accept(hosted(request), request.params.userId)
    return {}
  })
  v1.delete<ForGuest>('/live/:id/guests/asks/:userId', async request => {
    stages.decline(hosted(request), request.params.userId)
    return {}
  })
  v1.put<ForStream>('/live/:id/guests/closed', async request => {
    // The stream and its host are checked before the body, so somebody else gets a 403 whatever
    // they send. The microphone route below keeps the same order.
    stages.setClosed(hosted(request), expect(closedChecks, request.body).closed)
    return {}
  })
  v1.put<ForGuest>('/live/:id/guests/:userId/microphone', async request => {
    stages.setMuted(hosted(request), request.params.userId, expect(mutedChecks, request.body).muted)
    return {}
  })
  v1.delete<ForGuest>('/live/:id/guests/:userId', async request => {
    // Guests may leave the stage by themselves, so for their own id it is enough to see the
    // stream. Anybody else's seat is for the host alone to end.
    const isOwn = request.params.userId === request.memberId
    stages.takeOff(isOwn ? seen(request) : hosted(request), request.params.userId)
    return {}
  })
}

/** Only the ids: whoever kept the whole request would keep it in memory long after its answer. */
const holderOf = ({ memberId, loginId }: Holder): Holder => ({ memberId, loginId })
