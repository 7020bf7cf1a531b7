/*
 * Puts the gift collections on the web: the catalogue and other members' gifts to look at, and
 * one's own to show, hide or remove. The changing routes pass the asking member's id along, and
 * Collections refuses an entry of another owner. A separate control gives gifts directly, to a
 * member or into a stream.
 */
import type { FastifyInstance } from 'fastify'
import { expect, object, oneOf, optional, uuid } from '../../kit/checks'
import { Refusal } from '../../kit/refusal'
import type { World } from '../../world'
import { StreamGifts } from '../live/stream_gifts'
import { Streams } from '../live/streams'
import { gifts } from './catalogue'
import { Collections } from './collections'

interface ForOne {
  Params: { id: string }
  Querystring: { cursor?: string }
}

export function giftRoutes(v1: FastifyInstance, world: World) {
  const collections = world.part(Collections)
  // Stands before both routes that show a member's gifts. A block is answered as not found, so the
  // viewer is not told of it.
  const seen = (viewerId: string, id: string) => {
    if (world.relations.blocks.has(id, viewerId)) throw new Refusal(404, 'not_found')
    return world.members.get(id).id
  }
  v1.get('/gifts/catalog', async () => gifts.map(({ name }) => collections.definition(name)))
  v1.get<ForOne>('/users/:id/gifts', async ({ memberId, params, query }) =>
    collections.page(seen(memberId, params.id), query.cursor),
  )
  v1.get<ForOne>('/users/:id/gifts/featured', async ({ memberId, params }) =>
    collections.featured(seen(memberId, params.id)),
  )
  v1.put<ForOne>('/gifts/collection/:id/featured', async ({ memberId, params }) => {
    collections.feature(memberId, params.id, true)
    return {}
  })
  v1.delete<ForOne>('/gifts/collection/:id/featured', async ({ memberId, params }) => {
    collections.feature(memberId, params.id, false)
    return {}
  })
  v1.delete<ForOne>('/gifts/collection/:id', async ({ memberId, params }) => {
    collections.remove(memberId, params.id)
    return {}
  })
}

/**
 * Takes each name in the catalogue, also the gift that has no price.
 */
const checks = object({
  recipientId: optional(uuid),
  streamId: optional(uuid),
  giftId: optional(oneOf(...gifts.map(({ name }) => name))),
  senderId: optional(uuid),
})

export function giftControls(control: FastifyInstance, world: World) {
  control.post('/gifts', async ({ body }) => {
    const { recipientId = '', streamId, giftId = 'heart', senderId = null } = expect(checks, body)
    // A stream that is found takes the gift, and the recipient is then ignored. Without a stream
    // id, or when no such stream is found, it goes to the recipient's collection.
    const stream = streamId && world.part(Streams).find(streamId)
    if (stream) return world.part(StreamGifts).give(stream, giftId, senderId)
    return { id: world.part(Collections).give(world.members.get(recipientId).id, giftId, senderId).id }
  })
}
