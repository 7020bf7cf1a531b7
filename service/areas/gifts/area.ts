/*
 * Joins the gift routes and controls to a world and fills its collections with first gifts, given
 * through the same methods the routes use.
 */
import type { MakeArea } from '../../area'
import { gifts } from './catalogue'
import { Collections } from './collections'
import { giftControls, giftRoutes } from './gift_routes'

const day = 24 * 3600 * 1000

const area: MakeArea = world => ({
  routes: v1 => giftRoutes(v1, world),
  controls: control => giftControls(control, world),
  /** The host has been given many, and so have a few others. */
  populate({ host, people, friends, chance }) {
    const collections = world.part(Collections)
    // The host comes first and gets 64; up to five others get 7 each.
    for (const [owner, count] of [host, ...people.slice(1, 6)].map(
      (each, i) => [each, i ? 7 : 64] as const,
    )) {
      // Dated back in steps of 0.7 days, so the host's 64th is almost 45 days old.
      for (let i = 0; i < count; i++) {
        const sender = chance.happens(0.1) ? null : chance.pick(friends.filter(each => each !== owner)).id
        const { id } = collections.give(
          owner.id,
          chance.pick(gifts).name,
          sender,
          Date.now() - (i + 1) * 0.7 * day,
        )
        // Features the host's gifts 0, 17, 34 and 51, and the first of each other owner: within
        // the limit of six.
        if (i % 17 === 0) collections.feature(owner.id, id, true)
      }
    }
  },
})
export default area
