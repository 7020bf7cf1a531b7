/*
 * Offers the words on a stream's picture over HTTP. Handlers that change something check the body
 * first, then look up the stream as this member may see it, and leave rights, revisions and limits
 * to `Canvases`. Each answer is the whole canvas after the request, so a client needs no second
 * call to learn the new revisions.
 */
import type { FastifyInstance } from 'fastify'
import { expect, flag, integer, number, object, oneOf, text, uuid } from '../../kit/checks'
import type { World } from '../../world'
import { Canvases } from './canvases'
import { Streams } from './streams'

interface ForStream {
  Params: { id: string }
}
interface ForLayer {
  Params: { id: string; layerId: string }
}

/** The lowest and the highest value of each field of words on a picture. */
export const ranges = {
  x: [0, 1],
  y: [0, 1],
  width: [0.1, 0.9],
  rotation: [-Math.PI, Math.PI],
  fontSize: [0.025, 0.15],
} as const

/**
 * A stored layer has revision 1 or more, so 0 could not match anything that can be removed.
 */
const removalChecks = object({ expectedRevision: integer(1) })
/**
 * Here the revision is that of the whole canvas. `position` has no upper bound: one past the end
 * puts the layer on top.
 */
const moveChecks = object({ expectedRevision: integer(0), position: integer(0) })

export function canvasRoutes(v1: FastifyInstance, world: World) {
  const [streams, canvases] = [world.part(Streams), world.part(Canvases)]
  // Built when the routes are added, because the longest text comes from the configuration. The
  // pattern wants one character that is not a space: two blanks have the length but are still
  // refused.
  const layerChecks = object({
    expectedRevision: integer(0),
    content: object({
      kind: oneOf('TEXT'),
      text: text({ min: 1, max: world.config.rules.live.canvas.textMax, pattern: /\S/ }),
      color: text({ pattern: /^#[0-9a-f]{6}$/i }),
      background: flag,
      fontSize: number(...ranges.fontSize),
      x: number(...ranges.x),
      y: number(...ranges.y),
      width: number(...ranges.width),
      rotation: number(...ranges.rotation),
    }),
  })
  v1.get<ForStream>('/live/:id/canvas', async ({ memberId, params }) =>
    canvases.view(streams.seenBy(memberId, params.id)),
  )
  v1.put<ForLayer>('/live/:id/canvas/:layerId', async ({ memberId, params, body }) => {
    const { expectedRevision, content } = expect(layerChecks, body)
    // The client chooses the id, and for new words it is stored as it came, so its form is checked
    // here. Removing and moving only search for an existing id; an unknown one ends as
    // `not_found`.
    const layerId = expect(uuid, params.layerId)
    return canvases.save(streams.seenBy(memberId, params.id), memberId, layerId, expectedRevision, content)
  })
  v1.delete<ForLayer>('/live/:id/canvas/:layerId', async ({ memberId, params, body }) => {
    const { expectedRevision } = expect(removalChecks, body)
    return canvases.remove(streams.seenBy(memberId, params.id), memberId, params.layerId, expectedRevision)
  })
  v1.put<ForLayer>('/live/:id/canvas/:layerId/order', async ({ memberId, params, body }) => {
    const { expectedRevision, position } = expect(moveChecks, body)
    const stream = streams.seenBy(memberId, params.id)
    return canvases.move(stream, memberId, params.layerId, expectedRevision, position)
  })
}
