/*
 * Serves the gifts of a stream: what can be given, the purchase itself, and the ranking of givers.
 * Each route looks the stream up through `seenBy` for the asking member before it hands it to
 * `StreamGifts`, so a refusal there comes before anything about gifts is read or bought.
 */
import type { FastifyInstance } from 'fastify'
import { expect, integer, object, text, uuid } from '../../kit/checks'
import { pageFrom } from '../../kit/paging'
import type { World } from '../../world'
import { StreamGifts } from './stream_gifts'
import { Streams } from './streams'

interface ForStream {
  Params: { id: string }
  Querystring: { limit?: string; cursor?: string }
}
interface ForPurchase {
  Params: { id: string; requestId: string }
}

const orderChecks = object({ definitionId: text(), coinPrice: integer(0) })
const size = integer(1, 50)

export function streamGiftRoutes(v1: FastifyInstance, world: World) {
  const [streams, gifts] = [world.part(Streams), world.part(StreamGifts)]
  v1.get<ForStream>('/live/:id/gifts', async ({ memberId, params }) =>
    gifts.view(streams.seenBy(memberId, params.id)),
  )
  v1.put<ForPurchase>('/live/:id/gifts/:requestId/purchase', async ({ memberId, params, body }) =>
    gifts.buy(
      streams.seenBy(memberId, params.id),
      memberId,
      expect(uuid, params.requestId),
      expect(orderChecks, body),
    ),
  )
  v1.get<ForStream>('/live/:id/gifts/ranking', async ({ memberId, params, query }) => {
    const stream = streams.seenBy(memberId, params.id)
    // Query values are text, so the limit becomes a number before its check: none gives 20, while
    // `limit=` gives 0 and falls below the range of 1 to 50.
    const limit = expect(size, Number(query.limit ?? 20), 'limit')
    return {
      ...pageFrom(gifts.ranking(stream), query.cursor, limit),
      own: gifts.standingOf(stream, memberId),
    }
  })
}
