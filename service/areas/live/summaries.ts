/*
 * Serves the summary of a stream, with pages of its viewers and guests, and adds a control route
 * that creates reactions. The routes first fetch the stream through seenBy, which also finds ended
 * ones and refuses whoever may not see it or is banned; Turnout or Reactions does the rest.
 */
import type { FastifyInstance } from 'fastify'
import { expect, integer, object, optional, uuid } from '../../kit/checks'
import { pageFrom } from '../../kit/paging'
import { Refusal } from '../../kit/refusal'
import type { World } from '../../world'
import { anyReaction, Reactions } from './reactions'
import { Streams } from './streams'
import { Turnout } from './turnout'

interface ForStream {
  Params: { id: string }
  Querystring: { before?: string }
}

/** What is left of a stream when it is over. */
export function summaryRoutes(v1: FastifyInstance, world: World) {
  const [streams, turnout] = [world.part(Streams), world.part(Turnout)]
  v1.get<ForStream>('/live/:id/summary', async ({ memberId, params }) =>
    turnout.summary(streams.seenBy(memberId, params.id), memberId),
  )
  v1.get<ForStream>('/live/:id/summary/viewers', async ({ memberId, params, query }) => {
    const stream = streams.seenBy(memberId, params.id)
    // The list of viewers is for the host alone. Others get the same 404 as for a stream that does
    // not exist.
    if (stream.hostId !== memberId) throw new Refusal(404, 'not_found')
    return pageFrom(turnout.visitorsOf(stream), query.before)
  })
  // Unlike the viewers, the guests are shown to whoever may see the stream.
  v1.get<ForStream>('/live/:id/summary/guests', async ({ memberId, params, query }) =>
    pageFrom(turnout.guestsOf(streams.seenBy(memberId, params.id)), query.before),
  )
}

const reactionChecks = object({
  streamId: uuid,
  memberId: uuid,
  reaction: optional(anyReaction),
  count: integer(1),
})

export function summaryControls(control: FastifyInstance, world: World) {
  control.post('/live/reactions', async ({ body }) => {
    const { streamId, memberId, reaction = 'HEART', count } = expect(reactionChecks, body)
    // The member passes the same check as a viewer, so a control request cannot react in the name
    // of somebody who is banned.
    world.part(Reactions).react(world.part(Streams).seenBy(memberId, streamId), memberId, reaction, count)
    return {}
  })
}
