/*
 * Offers streams with enough gifts behind them in other places of the app, and lets a control
 * route raise a stream's level. A listing takes the open streams of other hosts, reads each level
 * from Streams and keeps those that reach the threshold of the place, highest first. The level is
 * set elsewhere, by StreamGifts.
 */
import type { FastifyInstance } from 'fastify'
import { expect, integer, object, oneOf, uuid } from '../../kit/checks'
import { Refusal } from '../../kit/refusal'
import type { World } from '../../world'
import { StreamGifts } from './stream_gifts'
import { Streams } from './streams'

/** The gift level from which on a stream is shown in each of these places. */
const levelsOf = { stories: 1, reels: 2, inbox: 4 } as const
const surface = oneOf('stories', 'reels', 'inbox')
const level = integer(1, 4)
const impressionChecks = object({ surface, level })

/** Streams that have been given much are also shown where nobody looks for streams. */
export function promotionRoutes(v1: FastifyInstance, world: World) {
  const streams = world.part(Streams)
  v1.get<{ Params: { surface: string } }>('/live/promotions/:surface', async ({ memberId, params }) => {
    // The path parameter is checked before the lookup, so only the three known keys get here. For
    // reels the least level is 2: levels 2, 3 and 4 pass, 1 does not.
    const least = levelsOf[expect(surface, params.surface, 'surface')]
    return streams
      .openTo(memberId)
      .filter(({ hostId }) => hostId !== memberId)
      .map(each => ({ level: streams.levelOf(each), stream: streams.view(each) }))
      .filter(each => each.level >= least)
      .sort((a, b) => b.level - a.level)
  })
  v1.post<{ Params: { id: string } }>('/live/:id/promotions/impression', async request => {
    expect(impressionChecks, request.body)
    const stream = streams.seenBy(request.memberId, request.params.id)
    // Says no for a stream that has ended, and to somebody who is already in its audience.
    return { shown: !stream.endedAt && !streams.audienceOf(stream).members.includes(request.memberId) }
  })
}

const controlChecks = object({ streamId: uuid, level })

export function promotionControls(control: FastifyInstance, world: World) {
  control.post('/promotions', async ({ body }) => {
    const { streamId, level } = expect(controlChecks, body)
    const stream = world.part(Streams).find(streamId)
    if (!stream) throw new Refusal(404, 'not_found')
    world.part(StreamGifts).promote(stream, level)
    return {}
  })
}
